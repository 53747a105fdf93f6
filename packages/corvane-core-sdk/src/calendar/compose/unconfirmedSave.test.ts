import { err, GlobalErrCode } from 'corvane-err-utils';
import {
  colleagueEmail,
  connectTestSdk,
  createMemoryDraftStorage,
  createTestEvent,
  findMailBySubject,
  openEventComposer,
  sampleEmail,
  startTestSdk,
  unwrap,
  zonedTime,
} from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';
import type { ComposeEventReactiveModel } from './ComposeEventReactiveModel.ts';
import type { ComposeEventData } from './composeEventData.ts';
import type { EventBackup } from './eventBackup.ts';

const subject = 'Tide review';
const mei = { email: 'mei.tanaka@northmere.example', displayName: 'Mei Tanaka' };
const recurrenceRule = { freq: 'DAILY', interval: 1, weekStart: 1 } as const;
const time = {
  startTimestamp: zonedTime('2031-03-03 09:00'),
  endTimestamp: zonedTime('2031-03-03 10:00'),
};
const lost = err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'lost' });

/** A user whose local backups outlive restarts, and a guest. */
async function setUp() {
  const storage = createMemoryDraftStorage<EventBackup>();
  const host = { getEventBackupStorage: () => storage };
  const test = await startTestSdk({ host });
  onTestFinished(test.stop);
  const guest = await connectTestSdk(test.service, mei.email);
  onTestFinished(guest.dispose);
  return {
    ...test,
    async restart() {
      const restarted = await connectTestSdk(test.service, sampleEmail, { host });
      onTestFinished(restarted.dispose);
      return restarted;
    },
    /** The mails that the guest has got about the event, the latest first. */
    async readMails() {
      const query = JSON.stringify({ folderId: '2', keyword: subject });
      const page = { query, offset: 0, length: 9 };
      const { dataList } = unwrap(await guest.client.request('MailQueryMailList', page));
      return dataList?.map((mail) => mail.subject.split(':')[0]);
    },
  };
}

async function shareCalendar({ service }: Awaited<ReturnType<typeof setUp>>): Promise<string> {
  const jonas = await connectTestSdk(service, colleagueEmail);
  onTestFinished(jonas.dispose);
  const share = { folderId: '1', recipientEmails: [sampleEmail], permission: '2' } as const;
  unwrap(await jonas.sdk.calendarSDK.changeFolderShareTo(share));
  return 'jonas-adeyemi';
}

const newEvents: Record<string, Partial<ComposeEventData>> = {
  meeting: {},
  series: { recurrenceRule },
  'all-day meeting': { allDay: true },
  'meeting without a duration': { endTimestamp: time.startTimestamp },
  "meeting in a colleague's calendar": { folderId: 'jonas' },
};

it.each(
  Object.keys(newEvents).flatMap(
    (kind) =>
      [
        [kind, true],
        [kind, false],
      ] as const,
  ),
)(
  'invites once to a new %s that is sent again after a restart; had arrived: %s',
  async (kind, arrives) => {
    const test = await setUp();
    const event = { ...time, subject, requiredParticipants: [mei], ...newEvents[kind] };
    if (event.folderId) event.folderId = await shareCalendar(test);
    const composer = await openEventComposer(test.sdk.calendarSDK, { initialValue: event });
    composer.setLocation('Pier 1');
    test.interceptNext('CalendarSaveCalendarEvent', async (send) => {
      if (arrives) unwrap(await send());
      return lost;
    });
    expect((await composer.send()).isErr()).toBe(true);

    const restarted = await test.restart();
    restarted.interceptNext('CalendarQueryCalendarEventsByDateRange', () => lost);
    const { calendarSDK } = restarted.sdk;
    const reopened = await openEventComposer(calendarSDK, { backupId: composer.composeId });
    unwrap(await reopened.send());
    expect(await test.readMails()).toEqual(['Invitation']);
  },
);

const newsletter = 'Portline Weekly: berth times fall for the third month';
const weekly = {
  freq: 'WEEKLY' as const,
  interval: 1,
  weekStart: 1,
  byWeekdayList: [{ weekday: 1, nth: 0 }],
};

const changes: Record<string, (composer: ComposeEventReactiveModel, imageUrl: string) => void> = {
  meeting: (composer) => composer.setLocation('Pier 1'),
  // The service writes the image into the text.
  description: (composer, imageUrl) => composer.setBody(`<p>Bring it<img src="${imageUrl}"></p>`),
  series: (composer) =>
    void composer.setEventTime({
      startTimestamp: time.startTimestamp,
      endTimestamp: time.endTimestamp + 60_000,
      isAllDay: false,
      recurrenceRule: { ...weekly, until: zonedTime('2031-05-12') },
    }),
  occurrence: (composer) => composer.setLocation('Pier 1'),
  'all-day event': (composer) =>
    void composer.setEventTime({
      startTimestamp: zonedTime('2031-03-03 14:00'),
      endTimestamp: zonedTime('2031-03-03 15:00'),
      isAllDay: true,
      recurrenceRule,
    }),
};

it.each(
  Object.keys(changes).flatMap((kind) =>
    [true, false].flatMap((arrives) =>
      [true, false].map((isHidden) => [kind, arrives, isHidden] as const),
    ),
  ),
)(
  'tells a guest once of a changed %s; had arrived: %s, service out of reach at the restart: %s',
  async (kind, arrives, isHidden) => {
    const test = await setUp();
    const { calendarSDK } = test.sdk;
    const event = { subject, requiredParticipants: [mei], recurrenceRule };
    const primaryId = await createTestEvent(calendarSDK, event);
    const eventId = `${primaryId}_20310304T090000`;
    const editEvent = kind === 'occurrence' ? { eventId } : { primaryId };
    const composer = await openEventComposer(calendarSDK, { editEvent });
    const { mailId } = await findMailBySubject(test.client, newsletter);
    changes[kind]?.(composer, `/attachment/downloadex?n=a.png&amp;m=${mailId}&amp;f=1`);
    test.interceptNext('CalendarSaveCalendarEvent', async (send) => {
      if (arrives) unwrap(await send());
      return lost;
    });
    expect((await composer.send()).isErr()).toBe(true);

    const restarted = await test.restart();
    if (isHidden) restarted.interceptNext('CalendarGetCalendarEventDetail', () => lost);
    const options = { editEvent, backupId: composer.composeId };
    const reopened = await openEventComposer(restarted.sdk.calendarSDK, options);
    expect(reopened.wasSavedBefore).toBe(arrives && !isHidden);
    if (!reopened.wasSavedBefore) unwrap(await reopened.send());
    expect(await test.readMails()).toEqual(['Updated invitation', 'Invitation']);
  },
);

it('goes on with what is changed after a lost response, here and on another device', async () => {
  const test = await setUp();
  const { calendarSDK } = test.sdk;
  const initialValue = { ...time, subject, requiredParticipants: [mei] };
  const composer = await openEventComposer(calendarSDK, { initialValue });
  composer.setBody('<p>Bring the tables</p>');
  test.service.control.failNext({
    request: 'CalendarSaveCalendarEvent',
    failure: 'gatewayTimeout',
  });
  expect((await composer.send()).isErr()).toBe(true);
  composer.setLocation('Pier 1');
  await composer.backUp();

  const phone = await test.restart();
  const editEvent = { primaryId: composer.composeId };
  const onPhone = await openEventComposer(phone.sdk.calendarSDK, { editEvent });
  onPhone.setBody('<p>Bring the charts</p>');
  unwrap(await onPhone.send());

  const restarted = await test.restart();
  const reopened = await openEventComposer(restarted.sdk.calendarSDK, {
    backupId: composer.composeId,
  });
  expect(reopened.value.eventData.location).toBe('Pier 1');
  // The first attempt doesn't arrive, and is repeated by itself.
  const gone = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'gone' });
  restarted.interceptNext('CalendarSaveCalendarEvent', () => gone);
  unwrap(await reopened.send());
  const saved = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(composer.composeId));
  expect(saved).toMatchObject({ location: 'Pier 1', body: { content: '<p>Bring the charts</p>' } });
  expect(await test.readMails()).toEqual([
    'Updated invitation',
    'Updated invitation',
    'Invitation',
  ]);
});

it('tells a guest of a change that never arrived, although another device has changed the same', async () => {
  const test = await setUp();
  const { calendarSDK } = test.sdk;
  const event = { subject, requiredParticipants: [mei] };
  const editEvent = { primaryId: await createTestEvent(calendarSDK, event) };
  const composer = await openEventComposer(calendarSDK, { editEvent });
  composer.setLocation('Pier 1');
  test.interceptNext('CalendarSaveCalendarEvent', () => lost);
  expect((await composer.send()).isErr()).toBe(true);
  const phone = await test.restart();
  const onPhone = await openEventComposer(phone.sdk.calendarSDK, { editEvent });
  onPhone.setLocation('Pier 2');
  unwrap(await onPhone.send());
  const replaced = { location: 'Pier 2' };
  expect((await composer.send()).value).toMatchObject({ conflicts: replaced });
  unwrap(await composer.send({ replaced }));
  expect(await test.readMails()).toEqual([
    'Updated invitation',
    'Updated invitation',
    'Invitation',
  ]);
});

it('invites once to each of two meetings whose responses got lost in turn', async () => {
  const test = await setUp();
  const initialValue = { ...time, subject, requiredParticipants: [mei] };
  const open = () => openEventComposer(test.sdk.calendarSDK, { initialValue });
  const composers = [await open(), await open()];
  for (const composer of composers) {
    const request = 'CalendarSaveCalendarEvent';
    test.service.control.failNext({ request, failure: 'gatewayTimeout' });
    expect((await composer.send()).isErr()).toBe(true);
  }
  for (const composer of composers) unwrap(await composer.send());
  expect(await test.readMails()).toEqual(['Invitation', 'Invitation']);
});

it('takes back what a save has changed whose response got lost', async () => {
  const test = await setUp();
  const { calendarSDK } = test.sdk;
  const event = { subject, location: 'Pier 1', requiredParticipants: [mei] };
  const editEvent = { primaryId: await createTestEvent(calendarSDK, event) };
  const composer = await openEventComposer(calendarSDK, { editEvent });
  composer.setLocation('Pier 2');
  const request = 'CalendarSaveCalendarEvent';
  test.service.control.failNext({ request, failure: 'gatewayTimeout' });
  expect((await composer.send()).isErr()).toBe(true);
  composer.setLocation('Pier 1');
  unwrap(await composer.send());
  const saved = await calendarSDK.fetchCalendarEventDetailByEventId(editEvent.primaryId);
  expect(unwrap(saved).location).toBe('Pier 1');
  expect(await test.readMails()).toHaveLength(3);
});

it.each(['arrives', 'is out of reach'])(
  'tells a guest that a new event is off who was removed after a lost response; the event %s',
  async (state) => {
    const test = await setUp();
    const initialValue = { ...time, subject, requiredParticipants: [mei] };
    const composer = await openEventComposer(test.sdk.calendarSDK, { initialValue });
    test.interceptNext('CalendarSaveCalendarEvent', async (send) => {
      unwrap(await send());
      return lost;
    });
    expect((await composer.send()).isErr()).toBe(true);
    composer.setRequiredParticipants([]);
    composer.updateEventType(composer.autoResolvedEventTypeBasedOnParticipants);
    if (state !== 'arrives') {
      test.interceptNext('CalendarGetCalendarEventDetail', () => lost);
      expect((await composer.send()).isErr()).toBe(true);
    }
    unwrap(await composer.send());
    expect(await test.readMails()).toEqual(['Cancelled', 'Invitation']);
  },
);
