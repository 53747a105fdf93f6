/*
 * Exercises the event composer against a test service, from opening an editor to what the service
 * has stored and mailed afterwards. Each test calls setUp for its own service and an unsaved
 * composer, changes fields, sends, and reads the result back through lists, details or mailboxes.
 * Lost responses are simulated with interceptNext or failNext, and other devices or people with
 * further connected clients. Much of it is about repeating a save without creating or mailing
 * anything twice, merging changes made elsewhere, and restoring local backups.
 */
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { sortedEmailKeys } from 'corvane-spec';
import {
  colleagueEmail,
  connectTestSdk,
  createTestEvent,
  findMailBySubject,
  openEventComposer,
  openEventList,
  sampleEmail,
  startTestSdk,
  unwrap,
  zonedTime,
} from 'corvane-testing/node';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { ComposeEventReactiveModel } from './ComposeEventReactiveModel.ts';
import type { ComposeEventTime } from './composeEventData.ts';

/**
 * Shared by setUp, which gives it to the composer, and by the searches that look the event up
 * again.
 */
const subject = 'Tide review';
const jonas = { email: colleagueEmail, displayName: 'Jonas' };
const room = { email: 'room.harbour@northmere.example', displayName: 'Harbour View' };
const time = {
  startTimestamp: zonedTime('2031-03-03 09:00'),
  endTimestamp: zonedTime('2031-03-03 10:00'),
  isAllDay: false,
};
const recurrenceRule = { freq: 'DAILY', interval: 1, weekStart: 1 } as const;

/**
 * The composer it returns has a subject and a time but has not been sent, so the service does not
 * hold its event until a test calls send.
 */
async function setUp() {
  const test = await startTestSdk();
  // Registered right after the start, so the service is stopped even if a later step of the setup
  // fails.
  onTestFinished(test.stop);
  const { calendarSDK } = test.sdk;
  const composer = await openEventComposer(calendarSDK, { initialValue: { subject } });
  composer.setEventTime(time);
  const { titled } = await openEventList(calendarSDK, '2031-03-03', '2031-03-04');
  // Looks at folder 1 only, so an event of the same title in another folder does not count.
  const saved = async () => (await titled(subject)).filter(({ folderId }) => folderId === '1');
  return { ...test, calendarSDK, composer, saved };
}

it('saves once for a double click, and turns that same appointment into a meeting later', async () => {
  const { composer, saved, sent } = await setUp();
  // The two sends overlap, and the third follows with nothing changed. One request in total shows
  // that neither a running nor a finished save is repeated.
  await Promise.all([composer.send(), composer.send()]);
  await composer.send();
  expect(sent('CalendarSaveCalendarEvent')).toHaveLength(1);
  expect(await saved()).toMatchObject([{ method: 'PUBLISH' }]);

  const stranger = { email: 'nobody@northmere.example', displayName: '' };
  composer.setRequiredParticipants([jonas, stranger]);
  unwrap(composer.updateEventType('meeting'));
  // An address that cannot be reached is reported, yet the save succeeds and the event becomes a
  // meeting.
  expect(unwrap(await composer.send()).failRecipients).toEqual([stranger.email]);
  expect(await saved()).toMatchObject([{ method: 'REQUEST' }]);
  // The way back is closed: once saved as a meeting, it cannot become an appointment again.
  expect(composer.updateEventType('appointment').isErr()).toBe(true);
});

it('does not create a second event when the first response was lost', async () => {
  const { composer, saved, interceptNext } = await setUp();
  interceptNext('CalendarSaveCalendarEvent', async (send) => {
    // The request does reach the service before the error is returned, so the event exists
    // although the composer was told of a failure.
    await send();
    return err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'lost' });
  });
  expect((await composer.send()).isErr()).toBe(true);
  // The retry has to end at the event that is already stored; a fresh creation would make the list
  // two long.
  unwrap(await composer.send());
  expect(await saved()).toHaveLength(1);
});

it.each(['badGateway', 'gatewayTimeout'] as const)(
  'writes to the participants once for each change, although responses get lost (%s)',
  async (failure) => {
    const { composer, service, calendarSDK } = await setUp();
    // Connected as the invited colleague, because only that mailbox shows how often the
    // participants were written to.
    const other = await connectTestSdk(service, colleagueEmail);
    onTestFinished(other.dispose);
    const readMails = async () => {
      const query = JSON.stringify({ folderId: '2', keyword: subject });
      const list = await other.client.request('MailQueryMailList', { query, offset: 0, length: 9 });
      // Keeps the part before the colon, so "Invitation: Tide review" gives "Invitation".
      return unwrap(list).dataList?.map((mail) => mail.subject.split(':')[0]);
    };
    // With gatewayTimeout the first send has to report an error and the second one succeeds. With
    // badGateway a single call must already succeed in spite of the failure.
    const sendDespiteLoss = async (editor: typeof composer) => {
      service.control.failNext({ request: 'CalendarSaveCalendarEvent', failure });
      if (failure === 'gatewayTimeout') expect((await editor.send()).isErr()).toBe(true);
      return unwrap(await editor.send());
    };
    const stranger = { email: 'nobody@northmere.example', displayName: '' };
    composer.setRequiredParticipants([jonas, stranger]);
    unwrap(composer.updateEventType('meeting'));
    // The failed recipient must still be known when the result comes from a repeated save.
    expect((await sendDespiteLoss(composer)).failRecipients).toEqual([stranger.email]);
    expect(await readMails()).toEqual(['Invitation']);

    const { titled } = await openEventList(calendarSDK, '2031-03-03', '2031-03-04');
    const [event] = await titled(subject);
    const editEvent = { primaryId: event?.primaryId ?? '' };
    // A new editor on the stored event, so the second round covers an update instead of a
    // creation.
    const editor = await openEventComposer(calendarSDK, { editEvent });
    editor.setLocation('Pier 1');
    await sendDespiteLoss(editor);
    // The newest mail comes first. A repeated save that was treated as a further change would add
    // another "Updated invitation".
    expect(await readMails()).toEqual(['Updated invitation', 'Invitation']);
  },
);

it('tells the participants of a change that was made before, and has been undone on another device', async () => {
  const { composer, service, calendarSDK } = await setUp();
  composer.setRequiredParticipants([jonas]);
  unwrap(composer.updateEventType('meeting'));
  unwrap(await composer.send());
  // Stands for a second device that edits the same event.
  const phone = await connectTestSdk(service, sampleEmail);
  const other = await connectTestSdk(service, colleagueEmail);
  onTestFinished(async () => void (await Promise.all([phone.dispose(), other.dispose()])));
  const { titled } = await openEventList(calendarSDK, '2031-03-03', '2031-03-04');
  const [event] = await titled(subject);
  // Opens a fresh editor for each move. If the save is refused because of conflicts, it is sent
  // again with those values as replaced, which accepts overwriting them.
  async function moveTo(location: string, sdk = calendarSDK) {
    const editEvent = { primaryId: event?.primaryId ?? '' };
    const editor = await openEventComposer(sdk, { editEvent });
    editor.setLocation(location);
    const saved = await editor.send();
    // The editor has opened without the other device's change.
    const replaced = saved.isErr() ? saved.value.conflicts : undefined;
    return replaced ? editor.send({ replaced }) : saved;
  }

  // The order matters: Pier 1 with a lost response, Pier 2 from the phone, then Pier 1 again. The
  // last save has the same content as the first, but must not pass for its repetition.
  service.control.failNext({ request: 'CalendarSaveCalendarEvent', failure: 'gatewayTimeout' });
  expect((await moveTo('Pier 1')).isErr()).toBe(true);
  unwrap(await moveTo('Pier 2', phone.sdk.calendarSDK));
  unwrap(await moveTo('Pier 1'));
  const query = JSON.stringify({ folderId: '2', keyword: subject });
  const list = await other.client.request('MailQueryMailList', { query, offset: 0, length: 9 });
  // The invitation, and one mail for each change.
  expect(unwrap(list).dataList).toHaveLength(4);
});

it('updates the same event after a save whose response was empty', async () => {
  const { composer, saved, interceptNext } = await setUp();
  interceptNext('CalendarSaveCalendarEvent', async (send) => {
    await send();
    // A success without data tells the composer nothing about the stored event.
    return ok({});
  });
  expect(unwrap(await composer.send()).failRecipients).toEqual([]);
  composer.setLocation('Pier 1');
  unwrap(await composer.send());
  // The array has exactly one entry, so the second send changed the stored event instead of
  // creating another.
  expect(await saved()).toMatchObject([{ location: 'Pier 1' }]);
});

it('saves nothing while a room is taken, and never conflicts with its own booking', async () => {
  const { calendarSDK, composer, saved } = await setUp();
  // This event takes the room first, so the composer's booking has to fail.
  const eventId = await createTestEvent(calendarSDK, { meetingRooms: [room] });
  composer.setMeetingRooms([room]);
  // The refusal names the room concerned, so that the user can be told which one is taken.
  expect((await composer.send()).value).toMatchObject({
    checkRoomInvalidResultItems: [{ recipient: { displayEmail: room.email } }],
  });
  expect(await saved()).toEqual([]);

  const blocker = await openEventComposer(calendarSDK, { editEvent: { eventId } });
  blocker.setSubject('Renamed');
  // Saving the event that holds the room checks the room again; its own booking must not stand in
  // the way.
  unwrap(await blocker.send());
  // Cancelling frees the room, after which the same composer can be sent without any change.
  unwrap(await calendarSDK.cancelMeeting({ eventId }));
  unwrap(await composer.send());
  expect(await saved()).toMatchObject([{ meetingRooms: [{ partStat: 'ACCEPTED' }] }]);
});

it('writes to nobody about a change of only the own calendar and reminder', async () => {
  const { calendarSDK, sent } = await setUp();
  const eventId = await createTestEvent(calendarSDK, { subject, requiredParticipants: [jonas] });
  // Opens a new editor for each change, so the latest request reflects just that change. Returns
  // the parameters as the string that was sent.
  async function save(change: (composer: ComposeEventReactiveModel) => void) {
    const composer = await openEventComposer(calendarSDK, { editEvent: { eventId } });
    change(composer);
    unwrap(await composer.send());
    return sent('CalendarSaveCalendarEvent').at(-1)?.parameters;
  }
  const change = await save((composer) => {
    composer.setFolderId('vessels');
    composer.setReminderConfig({ enable: true, miniutesBefore: 60 });
  });
  // Folder and reminder concern the user alone, so the participants are not to be notified, even
  // though the event has one.
  expect(change).toBe('{"needNotify":"0"}');
  // The subject is something that participants see, so the flag turns to 1.
  expect(await save((composer) => composer.setSubject('Low tide'))).toBe('{"needNotify":"1"}');
});

it('changes a series although somebody else has the room of an occurrence that was cancelled', async () => {
  const { calendarSDK, composer } = await setUp();
  // The rule is daily and has no end, so the room is booked at 09:00 on every day from 3 March.
  const series = { subject: 'Drill', ...time, recurrenceRule, meetingRooms: [room] };
  const primaryId = await createTestEvent(calendarSDK, series);
  const { titled } = await openEventList(calendarSDK, '2031-03-03', '2031-03-04');
  const [first] = await titled('Drill');
  // Takes the id of the occurrence and not the primaryId, so only 3 March is cancelled and the
  // series goes on.
  unwrap(await calendarSDK.cancelMeeting({ eventId: first?.id ?? '' }));
  composer.setMeetingRooms([room]);
  // Books the room for the hour that the cancelled occurrence has given up.
  unwrap(await composer.send());

  const edit = await openEventComposer(calendarSDK, { editEvent: { primaryId } });
  edit.setSubject('Fire drill');
  // Saving the series checks the room again. It would fail here if the cancelled 3 March still
  // counted as a date of the series.
  unwrap(await edit.send());
});

it('creates one online meeting however often it retries, and none once it is removed', async () => {
  const { composer, client, saved } = await setUp();
  const input = unwrap(composer.beginOnlineMeetingCreation());
  // While one creation is running, a second one is refused.
  expect(composer.beginOnlineMeetingCreation().isErr()).toBe(true);
  const lost = unwrap(await client.request('OnlineMeetingCreate', input));
  // Without an argument this ends the attempt with no result, as after a lost response.
  composer.finishOnlineMeetingCreation();
  // The very same input object comes back, so the retry carries the same requestId and the service
  // answers with the meeting it has already made.
  expect(unwrap(composer.beginOnlineMeetingCreation())).toBe(input);
  const created = unwrap(await client.request('OnlineMeetingCreate', input));
  expect(created).toEqual(lost);
  // The meeting is removed while its creation is still running; the result that arrives next must
  // not bring it back.
  composer.removeOnlineMeeting();
  composer.finishOnlineMeetingCreation(created);
  expect(composer.value.eventData.onlineMeeting).toBeNull();

  // After a removal a new requestId is needed, or the service would answer with the removed
  // meeting.
  expect(unwrap(composer.beginOnlineMeetingCreation()).requestId).not.toBe(input.requestId);
  composer.finishOnlineMeetingCreation(created);
  // An event with an online meeting cannot be turned into a series.
  expect(composer.setEventTime({ ...time, recurrenceRule }).isErr()).toBe(true);
  unwrap(await composer.send());
  expect((await saved())[0]?.onlineMeeting?.value).toEqual(created.meta);
  composer.removeOnlineMeeting();
  unwrap(await composer.send());
  // The removal has to reach the service too, not only the editor.
  expect((await saved())[0]?.onlineMeeting).toBeUndefined();
});

it('leaves a working hour of a new all-day event that is no longer to last all day', async () => {
  const { calendarSDK } = await setUp();
  const at = (text: string) => zonedTime(text, 'Asia/Tokyo');
  // Midnight to midnight in Tokyo, the form in which an all-day event is handed to the composer.
  const days = { startTimestamp: at('2031-03-03'), endTimestamp: at('2031-03-04') };
  const initialValue = { ...days, allDay: true };
  const composer = await openEventComposer(calendarSDK, { initialValue }, 'Asia/Tokyo');
  // The start moves to 09:00 and the end to 10:00, each on its own date. Since the user has done
  // nothing yet, this must not count as an unsaved change.
  expect(composer.value).toMatchObject({
    eventData: { startTimestamp: at('2031-03-03 09:00'), endTimestamp: at('2031-03-04 10:00') },
    hasUnsavedChanges: false,
  });
});

it('keeps the dates and the rule of an event that is edited from another zone', async () => {
  const { calendarSDK } = await setUp();
  // Midnight in Sydney is still the previous day in Denver, so a date worked out in the wrong zone
  // would be off by one.
  const until = zonedTime('2031-04-10', 'Australia/Sydney');
  const event = { allDay: true, recurrenceRule: { ...recurrenceRule, until } };
  const primaryId = await createTestEvent(calendarSDK, event, 'Australia/Sydney');
  // Used before and after the save, so that the stored values are compared and not those of the
  // editor.
  const load = async () => unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(primaryId));
  const { start, end, recurrenceRule: rule } = await load();
  const composer = await openEventComposer(
    calendarSDK,
    { editEvent: { primaryId } },
    'America/Denver',
  );
  // Opening the event in Denver has shifted nothing that would count as a change.
  expect(composer.value.hasUnsavedChanges).toBe(false);
  // Sent without any edit, so whatever differs afterwards would come from the conversion between
  // zones.
  unwrap(await composer.send());
  expect(await load()).toMatchObject({ start, end, recurrenceRule: rule });
});

describe('after its editor ended without warning', () => {
  const listBackups = async ({ deps }: Awaited<ReturnType<typeof setUp>>) =>
    unwrap(await (await deps.getEventBackupStorage()).list());

  it('goes on with a new event, and creates it once although the first response was lost', async () => {
    const test = await setUp();
    const { calendarSDK, composer, saved, interceptNext, client } = test;
    // The rule is set and then taken away again, so the backup has to restore a single event.
    composer.setEventTime({ ...time, recurrenceRule });
    composer.setEventTime(time);
    composer.setRequiredParticipants([jonas]);
    composer.setBody('<p>Bring the tables</p>');
    const input = unwrap(composer.beginOnlineMeetingCreation());
    composer.finishOnlineMeetingCreation(
      unwrap(await client.request('OnlineMeetingCreate', input)),
    );
    interceptNext('CalendarSaveCalendarEvent', async (send) => {
      // The event is stored before the response gets lost, so the backup that follows belongs to
      // an event that already exists.
      await send();
      return err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'lost' });
    });
    expect((await composer.send()).isErr()).toBe(true);
    // Changed after the failed save, so the backup differs from what the service has.
    composer.setLocation('Pier 1');
    expect(await composer.backUp()).toBe(true);

    // A backup is found by the composeId of the editor that wrote it.
    const reopened = await openEventComposer(calendarSDK, { backupId: composer.composeId });
    // The progress flag of the online meeting is left out of the comparison; the rest must be
    // restored as it was.
    const { isOnlineMeetingCreating: _, ...written } = composer.value;
    expect(reopened.value).toEqual(written);
    unwrap(await reopened.send());
    // One event in the list shows that the reopened editor went on with the first creation
    // attempt.
    expect(await saved()).toMatchObject([{ start: time.startTimestamp, required: [jonas] }]);
    // A successful save clears the backup, or the user would be offered finished work again.
    expect(await listBackups(test)).toEqual([]);
  });

  it.each([
    ['new', true],
    ['new', false],
    ['changed', true],
    ['changed', false],
  ])(
    'opens a %s meeting again after a failed save, unless it had arrived: %s',
    async (kind, arrives) => {
      const test = await setUp();
      const { calendarSDK, interceptNext } = test;
      let { composer } = test;
      // For "changed" the unsaved composer of setUp gives way to an editor of a stored event; both
      // kinds then go through the same steps.
      if (kind === 'changed') {
        const event = { subject: 'Draught', requiredParticipants: [jonas] };
        const editEvent = { primaryId: await createTestEvent(calendarSDK, event) };
        composer = await openEventComposer(calendarSDK, { editEvent });
      }
      composer.setRequiredParticipants([jonas]);
      composer.setLocation('Pier 1');
      interceptNext('CalendarSaveCalendarEvent', async (send) => {
        // The composer sees the same timeout in both cases. Only the service knows whether the
        // save has arrived.
        if (arrives) await send();
        return err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'lost' });
      });
      expect((await composer.send()).isErr()).toBe(true);
      // The test never calls backUp here, so the backup has to come about through the failed save
      // or the disposal.
      composer.dispose();

      const { editEvent, composeId: backupId } = composer;
      const reopened = await openEventComposer(calendarSDK, { editEvent, backupId });
      // Reopening has to find out what the failed response left open: whether the service already
      // holds this save.
      expect(reopened.wasSavedBefore).toBe(arrives);
      // If the save had arrived, its backup is obsolete and gone; otherwise it stays until the
      // reopened editor has been sent.
      expect(await listBackups(test)).toHaveLength(arrives ? 0 : 1);
      if (arrives) return;
      expect(reopened.value.eventData.location).toBe('Pier 1');
      unwrap(await reopened.send());
    },
  );

  it('still keeps what another device has changed meanwhile', async () => {
    const test = await setUp();
    const { service, calendarSDK } = test;
    const primaryId = await createTestEvent(calendarSDK, { subject: 'Draught' });
    const composer = await openEventComposer(calendarSDK, { editEvent: { primaryId } });
    composer.setSubject('Draught survey');
    composer.dispose();
    // Disposing does not wait for the backup to be written, hence the polling.
    await expect.poll(() => listBackups(test)).toHaveLength(1);

    const phone = await connectTestSdk(service, sampleEmail);
    onTestFinished(phone.dispose);
    const onPhone = await openEventComposer(phone.sdk.calendarSDK, { editEvent: { primaryId } });
    onPhone.setLocation('Pier 2');
    // Saved after the backup was written, so the backup knows nothing of Pier 2.
    unwrap(await onPhone.send());

    const reopened = await openEventComposer(calendarSDK, {
      editEvent: { primaryId },
      backupId: composer.composeId,
    });
    unwrap(await reopened.send());
    const event = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(primaryId));
    // Subject from the backup, location from the phone: the restored editor may write only what
    // its user had changed.
    expect(event).toMatchObject({ subject: 'Draught survey', location: 'Pier 2' });
  });

  it('has what the editor had not written into the event yet', async () => {
    const { calendarSDK, composer } = await setUp();
    composer.setBody('<p>Bring</p>');
    // The argument is the text that the editor shows at this moment, which is longer than the body
    // set before.
    await composer.backUp('<p>Bring the tables</p>');
    // This later change leads to another backup, which must not fall back to the shorter body.
    composer.setLocation('Pier 2');
    composer.dispose();
    const reopen = async () => {
      const reopened = await openEventComposer(calendarSDK, { backupId: composer.composeId });
      return reopened.value.eventData;
    };
    // Reopens on each try, because the backup written by the disposal may arrive a little later.
    await expect
      .poll(reopen)
      .toMatchObject({ body: '<p>Bring the tables</p>', location: 'Pier 2' });
  });

  it('has what was being chosen in a dialog, though a save sends none of it', async () => {
    const test = await setUp();
    const { calendarSDK, composer, saved } = test;
    // One minute later than the composer's start and with a guest, so a save that included the
    // choice would show in both time and method.
    const chosen = { startTimestamp: time.startTimestamp + 60_000, requiredParticipants: [jonas] };
    composer.setUnfinishedChoice(chosen);
    await composer.backUp();
    const reopened = await openEventComposer(calendarSDK, { backupId: composer.composeId });
    // The restored editor presents the unfinished choice as its event data.
    expect(reopened.value.eventData).toMatchObject(chosen);
    unwrap(await composer.send());
    // The original composer saves the start of 09:00 and stays an appointment, since the choice
    // was never confirmed.
    expect(await saved()).toMatchObject([{ start: time.startTimestamp, method: 'PUBLISH' }]);
    expect(await listBackups(test)).toEqual([]);
  });

  it('keeps nothing of changes that were discarded, and opens the saved event without a backup', async () => {
    const test = await setUp();
    const { calendarSDK, composer } = test;
    composer.setLocation('Pier 1');
    await composer.backUp();
    await composer.discardChanges();
    // The disposal must not write the discarded changes back into a backup.
    composer.dispose();
    expect(await listBackups(test)).toEqual([]);

    const primaryId = await createTestEvent(calendarSDK, { subject: 'Draught' });
    // The backupId names a backup that no longer exists; the editor has to fall back to the stored
    // event instead of failing.
    const options = { editEvent: { primaryId }, backupId: composer.composeId };
    const reopened = await openEventComposer(calendarSDK, options);
    expect(reopened.value).toMatchObject({ hasLocalBackup: false, hasUnsavedChanges: false });
    expect(reopened.value.eventData.subject).toBe('Draught');
  });
});

it('keeps what another device has changed while the editor was open', async () => {
  const { service, calendarSDK, interceptNext } = await setUp();
  const primaryId = await createTestEvent(calendarSDK, { subject: 'Draught', location: 'Pier 1' });
  const phone = await connectTestSdk(service, sampleEmail);
  onTestFinished(phone.dispose);
  const editEvent = { primaryId };
  const composer = await openEventComposer(calendarSDK, { editEvent });
  // Both editors open before either saves, so the first one works from a state that the phone then
  // makes outdated.
  const onPhone = await openEventComposer(phone.sdk.calendarSDK, { editEvent });
  const later = { startTimestamp: zonedTime('2031-03-04 14:00'), endTimestamp: 0 };
  // One hour in milliseconds, so the phone moves the event to 14:00 until 15:00 on the next day.
  later.endTimestamp = later.startTimestamp + 3_600_000;
  onPhone.setEventTime({ ...later, isAllDay: false });
  onPhone.setLocation('Pier 2');
  onPhone.setRequiredParticipants([jonas]);
  unwrap(onPhone.updateEventType('meeting'));
  unwrap(await onPhone.send());

  composer.setSubject('Draught survey');
  // Both devices have changed the location, which makes it the one real conflict. The time and the
  // guest were changed on the phone alone and can be merged.
  composer.setLocation('Pier 3');
  unwrap(composer.updateEventType(composer.autoResolvedEventTypeBasedOnParticipants));
  const { eventData } = composer.value;
  const replaced = { location: 'Pier 2' };
  // The conflict carries the phone's value, the one that would be lost. Time and participants are
  // not reported.
  expect((await composer.send()).value).toMatchObject({ conflicts: replaced });
  // The user may have cancelled.
  expect((await composer.send()).value).toMatchObject({ conflicts: replaced });
  // Here the request is not passed on, so the service has stored nothing when the error comes
  // back.
  interceptNext('CalendarSaveCalendarEvent', async () =>
    err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'lost' }),
  );
  expect((await composer.send({ replaced })).isErr()).toBe(true);
  // The same object, not just an equal one: a failed save leaves the editor's data untouched.
  expect(composer.value.eventData).toBe(eventData);
  // The replacement was agreed to in the failed attempt, so the retry passes without naming it
  // again.
  unwrap(await composer.send());
  const saved = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(primaryId));
  // Subject and location come from this editor, time and guest from the phone.
  expect(saved).toMatchObject({
    subject: 'Draught survey',
    location: 'Pier 3',
    start: later.startTimestamp,
    end: later.endTimestamp,
    required: [{ email: jonas.email }],
  });
});

it('keeps the guests whom another device has invited, in a save whose response is lost, too', async () => {
  const { service, calendarSDK } = await setUp();
  const mei = { email: 'mei.tanaka@northmere.example', displayName: 'Mei' };
  const ulla = { email: 'ulla.nyberg@northmere.example', displayName: 'Ulla' };
  const petra = { email: 'petra.lindqvist@northmere.example', displayName: 'Petra' };
  // Jonas and Ulla are the common starting point against which the changes of both devices are
  // measured.
  const event = { subject: 'Draught', requiredParticipants: [jonas, ulla] };
  const editEvent = { primaryId: await createTestEvent(calendarSDK, event) };
  const phone = await connectTestSdk(service, sampleEmail);
  onTestFinished(phone.dispose);
  const composer = await openEventComposer(calendarSDK, { editEvent });
  const onPhone = await openEventComposer(phone.sdk.calendarSDK, { editEvent });
  // The phone adds Mei and a room, neither of which the first editor knows about.
  onPhone.setRequiredParticipants([jonas, ulla, mei]);
  onPhone.setMeetingRooms([room]);
  unwrap(await onPhone.send());

  // Seen from the starting point, this adds Petra and moves Ulla from the required to the optional
  // guests. Leaving out Mei is no removal, because this editor never had her.
  composer.setRequiredParticipants([jonas, petra]);
  composer.setOptionalParticipants([ulla]);
  const request = 'CalendarSaveCalendarEvent';
  service.control.failNext({ request, failure: 'gatewayTimeout' });
  expect((await composer.send()).isErr()).toBe(true);
  // The retry has to merge in the same way as the first attempt and must not take Mei for somebody
  // who was removed.
  unwrap(await composer.send());
  const saved = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(editEvent.primaryId));
  // Compared as sorted keys, because the order of the merged guests does not matter.
  expect(sortedEmailKeys(saved.required)).toEqual(sortedEmailKeys([jonas, petra, mei]));
  expect([saved.optional, saved.meetingRooms]).toMatchObject([[ulla], [{ email: room.email }]]);
  const mails = { query: JSON.stringify({ folderId: '2', keyword: 'Draught' }) };
  const guest = await connectTestSdk(service, mei.email);
  onTestFinished(guest.dispose);
  const page = await guest.client.request('MailQueryMailList', { ...mails, offset: 0, length: 9 });
  const titles = unwrap(page).dataList?.map((mail) => mail.subject.split(':')[0]);
  // Mei gets the invitation from the phone's save and one update from the other; the retry adds no
  // third mail.
  expect(titles).toEqual(['Updated invitation', 'Invitation']);
});

it('counts a series as moved once its days or times change, not its end', async () => {
  const { calendarSDK } = await setUp();
  const composer = await openEventComposer(calendarSDK, { editEvent: { primaryId: 'stand-up' } });
  // The editor's data calls the flag allDay while setEventTime takes isAllDay, hence the renaming.
  const { recurrenceRule: rule, allDay: isAllDay, ...time } = composer.value.eventData;
  if (!rule) throw new Error('No series.');
  // Every call starts from the original time and rule, so the changes of earlier calls do not add
  // up.
  const isMovedBy = (changes: Partial<ComposeEventTime>) => {
    unwrap(composer.setEventTime({ ...time, isAllDay, recurrenceRule: rule, ...changes }));
    return composer.isSeriesMoved;
  };
  const { byWeekdayList, ...parts } = rule;
  // Neither the order of the keys nor an empty bySetPos makes a different rule, and count only
  // decides where the series ends.
  expect(isMovedBy({ recurrenceRule: { byWeekdayList, bySetPos: [], ...parts, count: 9 } })).toBe(
    false,
  );
  expect(isMovedBy({ recurrenceRule: { ...rule, until: time.endTimestamp } })).toBe(false);
  // A longer interval changes the days, and the next check, an end one minute later, changes the
  // times.
  expect(isMovedBy({ recurrenceRule: { ...rule, interval: 2 } })).toBe(true);
  expect(isMovedBy({ endTimestamp: time.endTimestamp + 60_000 })).toBe(true);
  // Without a rule the series is gone, which counts as moved as well.
  expect(isMovedBy({ recurrenceRule: undefined })).toBe(true);
});

it.each(['stand-up', 'crane-delivery'])(
  'keeps the responses to %s when it is renamed',
  async (primaryId) => {
    const { calendarSDK } = await setUp();
    const composer = await openEventComposer(
      calendarSDK,
      { editEvent: { primaryId } },
      'Asia/Tokyo',
    );
    composer.setSubject('Renamed');
    unwrap(await composer.send());
    const { required } = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(primaryId));
    // Compares the colleague's own answer, which would be lost if the rename asked everybody anew.
    expect(required.find(({ email }) => email === colleagueEmail)?.partStat).toBe('ACCEPTED');
  },
);

describe('with another organizer', () => {
  const alias = 'operations@northmere.example';
  const mei = { email: 'mei.tanaka@northmere.example', name: 'Mei Tanaka' };

  // Signs in to the same service as another account, so a test can see what that person received.
  async function connect({ service }: Awaited<ReturnType<typeof setUp>>, email: string) {
    const { sdk, client, dispose } = await connectTestSdk(service, email);
    onTestFinished(dispose);
    return { ...sdk, client };
  }

  it("invites on a colleague's behalf, and names the delegate", async () => {
    const test = await setUp();
    const { composer } = test;
    expect(composer.value.organizerOptions).toContainEqual({ type: 'calendarBehalf', from: mei });
    composer.setRequiredParticipants([jonas]);
    // This organizer is refused when sending, not when being set.
    composer.setOrganizerAndSender({ organizer: { email: 'ben.larsen@northmere.example' } });
    expect((await composer.send()).isErr()).toBe(true);
    // The organizer is the colleague, while the sender stays the user who acts for her.
    composer.setOrganizerAndSender({ organizer: mei, sender: { email: sampleEmail, name: '' } });
    expect(unwrap(await composer.send()).failRecipients).toEqual([]);

    const { mailSDK, client } = await connect(test, colleagueEmail);
    const { mailId } = await findMailBySubject(client, `Invitation: ${subject}`);
    // The mail shows both: from is the organizer and sender is the delegate.
    expect(unwrap(await mailSDK.getMailDetailAsync({ mailId }))).toMatchObject({
      from: { email: mei.email },
      sender: { email: sampleEmail },
    });
  });

  it("keeps an appointment out of that colleague's calendar", async () => {
    const test = await setUp();
    const { composer } = test;
    // No participants are set, so the event stays an appointment that invites nobody.
    composer.setOrganizerAndSender({ organizer: mei });
    unwrap(await composer.send());
    const { calendarSDK } = await connect(test, mei.email);
    const copy = await calendarSDK.fetchCalendarEventDetailByEventId(composer.composeId);
    expect(copy.isErr()).toBe(true);
  });

  it('accepts an alias as the organizer and as a participant', async () => {
    const test = await setUp();
    const { composer, calendarSDK } = test;
    composer.setRequiredParticipants([jonas]);
    composer.setOrganizerAndSender({ organizer: { email: alias } });
    expect(unwrap(await composer.send()).failRecipients).toEqual([]);

    // The other direction: the colleague invites the alias, and the event must turn up in the
    // calendar of the account behind it.
    const his = await connect(test, colleagueEmail);
    const requiredParticipants = [{ email: alias, displayName: '' }];
    const id = await createTestEvent(his.calendarSDK, { requiredParticipants });
    expect((await calendarSDK.fetchCalendarEventDetailByEventId(id)).isOk()).toBe(true);
  });
});

it('repeats the failure of its first init', async () => {
  const { calendarSDK } = await setUp();
  // Silences the warnings that the failing init may print, and is undone when the test ends.
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  onTestFinished(() => warn.mockRestore());
  const composer = calendarSDK.getComposeEventRM({ editEvent: { eventId: 'gone' } });
  // The calls are awaited one after another, so the second init and the send meet an init that has
  // already failed.
  const results = [await composer.init(), await composer.init(), await composer.send()];
  expect(results.map((result) => result.isErr())).toEqual([true, true, true]);
  // The model shows the error of the first call, and the send has not left it in a sending state.
  expect(composer.value).toMatchObject({ sendEventStatus: 0, error: results[0]?.value });
});

it('keeps a reminder that the service does not tell, until the user changes it', async () => {
  const { calendarSDK, interceptNext } = await setUp();
  const primaryId = await createTestEvent(calendarSDK, { subject: 'Lock test' });
  const load = () => calendarSDK.fetchCalendarEventDetailByEventId(primaryId);
  const { reminder } = unwrap(await load());
  expect(reminder.state).toBe('enabled');
  // Affects only the next detail request, so it is called again before the save. The alarm list is
  // then missing, which is different from an empty one.
  const hideReminders = () =>
    interceptNext('CalendarGetCalendarEventDetail', async (send) => {
      const response = unwrap(await send());
      return ok({ ...response, data: response.data && { ...response.data, alarmList: undefined } });
    });
  hideReminders();
  const composer = await openEventComposer(calendarSDK, { editEvent: { primaryId } });
  composer.setLocation('Pier 1');
  hideReminders();
  unwrap(await composer.send());
  // This load is not intercepted and shows that the save left the unseen reminder as it was.
  expect(unwrap(await load())).toMatchObject({ location: 'Pier 1', reminder });

  // Now the user has decided, so the reminder is written although it was unknown when the editor
  // opened.
  composer.setReminderConfig({ enable: false });
  unwrap(await composer.send());
  expect(unwrap(await load()).reminder).toEqual({ state: 'disabled' });
});
