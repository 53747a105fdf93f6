import { err, GlobalErrCode, ok } from 'corvane-err-utils';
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
  whenLoaded,
  zonedTime,
} from 'corvane-testing/node';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { CalendarEvent } from '../records.ts';
import { operateCalendarEvent } from './replyCalendarEvent.ts';

const subject = 'Tide review';
const refused = () => err({ code: 'http:503', reason: 'unavailable' });

/** A weekly meeting of three occurrences, open in the organizer's and the attendee's lists. */
async function setUp() {
  const test = await startTestSdk();
  onTestFinished(test.stop);
  const jonas = await connectTestSdk(test.service, colleagueEmail);
  onTestFinished(jonas.dispose);
  const [hers, his] = [test.sdk.calendarSDK, jonas.sdk.calendarSDK];
  const { titled } = await openEventList(hers, '2031-03-01', '2031-04-01');
  const primaryId = await createTestEvent(hers, {
    subject,
    requiredParticipants: [{ email: colleagueEmail, displayName: 'Jonas' }],
    recurrenceRule: { freq: 'WEEKLY', interval: 1, weekStart: 1, count: 3 },
  });
  const events = async () => (await titled(subject)).filter(({ folderId }) => folderId === '1');
  const hisEvents = async () =>
    (await openEventList(his, '2031-03-01', '2031-04-01')).titled(subject);
  const [, second] = await events();
  const eventId = second?.id ?? '';
  const eventReference = hers.createCalendarEventReference(eventId, second);
  if (!eventReference) throw new Error('The series has no second occurrence.');
  return {
    ...test,
    jonas,
    hers,
    his,
    titled,
    events,
    hisEvents,
    primaryId,
    eventId,
    eventReference,
  };
}

const pick = <Key extends keyof CalendarEvent>(events: CalendarEvent[], key: Key) =>
  events.map((event) => event[key]);

describe('a weekly meeting', () => {
  it('reaches the colleague, whose response reaches the organizer', async () => {
    const { service, jonas, his, hers, client, primaryId, eventId, hisEvents } = await setUp();
    const { mailId } = await findMailBySubject(jonas.client, `Invitation: ${subject}`);
    const { calendar } = unwrap(await jonas.sdk.mailSDK.getMailDetailAsync({ mailId }));
    expect(calendar?.event).toMatchObject({
      uid: primaryId,
      time: { start: zonedTime('2031-03-03 09:00') },
    });
    expect(unwrap(await his.fetchCalendarEventIdFromMail({ mailId, uid: primaryId }))).toBe(
      primaryId,
    );
    expect((await his.fetchCalendarEventIdFromMail({ mailId, uid: 'other' })).isErr()).toBe(true);

    await whenLoaded(his.getCalendarFolderRM());
    const invitation = his.getEventDetailRM(primaryId);
    expect(await whenLoaded(invitation)).toMatchObject({ canReply: true, canEdit: false });
    service.control.failNext({ request: 'MMSSaveMimeItem', failure: 'badGateway' });
    unwrap(
      await his.replyCalendarEvent(primaryId, { needNotify: true, replyActionType: 'ACCEPTED' }),
    );
    expect(jonas.sent('MMSSaveMimeItem')).toHaveLength(1);
    expect(invitation.value.detail?.replyStatus).toBe('ACCEPTED');
    unwrap(
      await his.replyCalendarEvent(eventId, { needNotify: false, replyActionType: 'DECLINED' }),
    );
    expect(pick(await hisEvents(), 'replyStatus')).toEqual(['ACCEPTED', 'DECLINED', 'ACCEPTED']);

    await findMailBySubject(client, `Accepted: ${subject}`);
    expect(await whenLoaded(hers.getEventDetailRM(eventId))).toMatchObject({
      canCancel: true,
      canReply: false,
      detail: { required: [{ email: colleagueEmail, partStat: 'DECLINED' }] },
    });
    expect((await his.cancelMeeting({ primaryId })).isErr()).toBe(true);
  });

  it('has occurrences that move, are cancelled and are deleted on their own', async () => {
    const { service, sent, hers, jonas, events, hisEvents, primaryId, eventId } = await setUp();
    const [first, , third] = pick(await events(), 'id');
    const moved = zonedTime('2031-03-11 14:00');
    const occurrence = await openEventComposer(hers, { editEvent: { eventId } });
    occurrence.setEventTime({ startTimestamp: moved, endTimestamp: moved, isAllDay: false });
    unwrap(await occurrence.send());
    const request = 'CalendarSaveCalendarEvent';
    const sentBefore = sent(request).length;
    service.control.failNext({ request, failure: 'badGateway' });
    unwrap(await hers.cancelMeeting({ eventId: third ?? '' }));
    expect(sent(request)).toHaveLength(sentBefore + 1);
    unwrap(await hers.deleteCalendarEvent({ eventId: first ?? '' }));
    const series = await openEventComposer(hers, { editEvent: { primaryId } });
    series.setLocation('Pier 1');
    unwrap(await series.send());

    const kept = [
      { start: moved, location: 'Pier 1', status: 'Confirmed' },
      { status: 'Cancelled' },
    ];
    expect(await events()).toMatchObject(kept);
    expect(await hisEvents()).toMatchObject([{ status: 'Cancelled' }, ...kept]);
    const { mailId } = await findMailBySubject(jonas.client, `Invitation: ${subject}`);
    const outdated = unwrap(await jonas.sdk.mailSDK.getMailDetailAsync({ mailId }));
    expect(outdated.calendar?.clientExtraInfo?.calLatest).toBe(false);

    const detail = hers.getEventDetailRM(eventId);
    await whenLoaded(detail);
    let isDeleted = false;
    detail.onEventDelete(() => (isDeleted = true));
    unwrap(await hers.deleteCalendarEvent({ primaryId }));
    expect([isDeleted, await events()]).toEqual([true, []]);
    expect(pick(await hisEvents(), 'status')).toEqual(Array(3).fill('Cancelled'));
  });

  it('keeps its changed occurrences and the responses when only its end changes', async () => {
    const { hers, his, events, hisEvents, primaryId, eventId } = await setUp();
    const [first = '', , third = ''] = pick(await events(), 'id');
    const reply = { needNotify: false, replyActionType: 'ACCEPTED' } as const;
    unwrap(await his.replyCalendarEvent(primaryId, reply));
    unwrap(await hers.deleteCalendarEvent({ eventId: first }));
    unwrap(await hers.cancelMeeting({ eventId: third }));
    async function endAfter(count: number) {
      const series = await openEventComposer(hers, { editEvent: { primaryId } });
      const { recurrenceRule: rule, ...time } = series.value.eventData;
      series.setEventTime({ ...time, isAllDay: false, recurrenceRule: rule && { ...rule, count } });
      unwrap(await series.send());
    }

    await endAfter(4);
    expect(pick(await events(), 'status')).toEqual(['Confirmed', 'Cancelled', 'Confirmed']);
    expect((await hisEvents()).at(-1)?.replyStatus).toBe('ACCEPTED');
    await endAfter(2);
    expect(pick(await events(), 'id')).toEqual([eventId]);
  });

  it('keeps the response after an operation that names none', async () => {
    const { interceptNext, sdk, hers, primaryId } = await setUp();
    const detail = hers.getEventDetailRM(primaryId);
    await whenLoaded(detail);
    interceptNext('MMSSaveMimeItem', () => ok({}));
    unwrap(await operateCalendarEvent(sdk.deps, primaryId, { method: 'REPLY', parameters: {} }));
    expect(detail.value.detail?.replyStatus).toBe('ACCEPTED');
  });

  it('tells that an occurrence is gone once its series moves to other days', async () => {
    const { hers, interceptNext, primaryId, eventId } = await setUp();
    const detail = hers.getEventDetailRM(eventId);
    await whenLoaded(detail);
    const onDelete = vi.fn(() => detail.reload());
    detail.onEventDelete(onDelete);
    interceptNext('CalendarGetCalendarEventDetail', refused);
    interceptNext('CalendarGetCalendarEventDetail', refused);
    detail.reload();
    expect((await whenLoaded(detail)).error).toBeDefined();
    interceptNext('CalendarGetCalendarEventDetail', () =>
      err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'lost' }),
    );
    detail.reload();
    expect((await whenLoaded(detail)).error).toBeDefined();

    const series = await openEventComposer(hers, { editEvent: { primaryId } });
    const { startTimestamp, endTimestamp, recurrenceRule } = series.value.eventData;
    const day = 24 * 3_600_000;
    const time = { startTimestamp: startTimestamp + day, endTimestamp: endTimestamp + day };
    series.setEventTime({ ...time, isAllDay: false, recurrenceRule });
    expect(onDelete).not.toHaveBeenCalled();
    unwrap(await series.send());
    await vi.waitFor(() => expect(onDelete).toHaveBeenCalled());
    await whenLoaded(detail);
    expect(onDelete).toHaveBeenCalledOnce();
  });

  it('reloads a detail whose series changed during its first load', async () => {
    const { hers, holdNext, primaryId, eventId } = await setUp();
    const held = holdNext('CalendarGetCalendarEventDetail');
    const detail = hers.getEventDetailRM(eventId);
    await held.handled;
    unwrap(await hers.cancelMeeting({ primaryId }));
    held.release();
    expect((await whenLoaded(detail)).detail?.status).toBe('Cancelled');
  });
});

it('changes the reminder of an occurrence or its series, for the user only', async () => {
  const { hers, events, hisEvents, eventReference, interceptNext } = await setUp();
  const minutes = (list: CalendarEvent[]) =>
    list.map((each) => (each.start - (each.notifyTime ?? 0)) / 60_000);
  const write = (minutesBeforeStart: number, scope?: 'all', updateCurrentAfterSeries?: true) =>
    hers.updateEventReminders({
      eventReference,
      minutesBeforeStart,
      scope,
      updateCurrentAfterSeries,
    });
  await Promise.all([write(1), write(5), write(30, 'all')]);
  expect(minutes(await events())).toEqual([30, 5, 30]);
  unwrap(await write(60, 'all', true));
  expect(minutes(await events())).toEqual([60, 60, 60]);
  expect(minutes(await hisEvents())).toEqual([15, 15, 15]);

  interceptNext('CalendarUpdateEventReminders', (send) => send());
  interceptNext('CalendarUpdateEventReminders', refused);
  expect((await write(10, 'all', true)).value).toMatchObject({ partialSuccess: 'series' });
  expect(minutes(await events())).toEqual([10, 60, 10]);
});

it('shows tags at once, and falls back only when the newest write fails', async () => {
  const { hers, events, eventReference, interceptNext, collectEvents, sdk } = await setUp();
  const { tags } = await whenLoaded(sdk.mailSDK.getNavigationRM());
  const [safety = '', customer = ''] = ['Safety', 'Customer'].map(
    (name) => tags.find((tag) => tag.name === name)?.id,
  );
  const shown = collectEvents('CalendarEventTagsPartialUpdate');
  const write = (previousTagIds: string[], tagIds: string[]) =>
    hers.updateEventTags({ eventReference, previousTagIds, tagIds });
  interceptNext('CalendarUpdateEventTags', refused);
  const writes = [write([], [safety]), write([safety], [customer])];
  expect(pick(await events(), 'tagIds')).toEqual(Array(3).fill([customer]));
  expect((await Promise.all(writes)).map((result) => result.isOk())).toEqual([false, true]);
  expect((await write([customer], ['no such tag'])).isErr()).toBe(true);
  expect(shown.map(({ tagIds }) => tagIds)).toEqual([
    [safety],
    [customer],
    ['no such tag'],
    [customer],
  ]);
  expect(pick(await events(), 'tagIds')).toEqual(Array(3).fill([customer]));
});

it('tells when a colleague is busy', async () => {
  const { hers, interceptNext } = await setUp();
  const [startTimestamp, endTimestamp] = [
    zonedTime('2031-03-03 08:55'),
    zonedTime('2031-03-03 09:05'),
  ];
  const query = (participantEmail: string) =>
    hers.getCalendarFreeBusyV2({ participantEmail, startTimestamp, endTimestamp });
  const atNine = async (email: string) =>
    unwrap(await query(email)).scheduleItems.find(
      (item) => item.startTime?.time === '2031-03-03T08:00:00.000Z',
    );
  expect([await atNine(sampleEmail), await atNine(colleagueEmail)]).toMatchObject([
    { status: 'busy' },
    { status: 'tentative' },
  ]);
  expect((await query('x@elsewhere.example')).value).toMatchObject({
    code: 'CALENDAR_GET_SCHEDULE_ERROR',
  });
  interceptNext('CalendarGetSchedule', () => ok({}));
  expect((await query(sampleEmail)).value).toMatchObject({
    code: 'CALENDAR_GET_SCHEDULE_INFO_NOT_FOUND',
  });
});

it('imports an iCalendar file with its exceptions, once although a response is lost', async () => {
  const { hers, titled, client, service } = await setUp();
  const event = (...lines: string[]) => [
    'BEGIN:VEVENT',
    'SUMMARY:Imported',
    ...lines,
    'END:VEVENT',
  ];
  const importFile = (...lines: string[]) => {
    const text = ['BEGIN:VCALENDAR', ...lines, 'END:VCALENDAR'].join('\r\n');
    return hers.importCalendar({ calendarId: 'personal', file: new File([text], 'a.ics') });
  };
  const series = [
    ...event(
      ...['UID:a', 'DTSTART;TZID=America/New_York:20310304T090000', 'DURATION:PT1H'],
      ...['RRULE:FREQ=WEEKLY;UNTIL=20310325T130000Z', 'EXDATE:20310318T130000Z'],
    ),
    ...event(
      'UID:a',
      'RECURRENCE-ID;TZID=America/New_York:20310325T090000',
      'DTSTART:20310326T120000Z',
    ),
  ];
  service.control.failNext({ request: 'CalendarImportCalendar', failure: 'badGateway' });
  expect(unwrap(await importFile(...series)).importResult).toBe('success');
  expect(pick(await titled('Imported'), 'start')).toEqual(
    ['04T14:00', '11T13:00', '26T12:00'].map((time) => Date.parse(`2031-03-${time}Z`)),
  );

  const two = [...event('UID:b', 'DTSTART;VALUE=DATE:20310305'), ...event('UID:c')];
  expect(unwrap(await importFile(...two)).importResult).toBe('waitForNotify');
  await findMailBySubject(client, 'Your calendar import has finished');
  expect((await importFile('not a calendar')).isErr()).toBe(true);
});

it("lists a colleague's write among the changes that clients fetch after a push", async () => {
  const { jonas, primaryId } = await setUp();
  const store = { storageOwner: colleagueEmail, storageType: 'corvane_mt_calendar' };
  const param = JSON.stringify([{ ...store, startIncrementId: 0 }]);
  const { dataList } = unwrap(await jonas.client.request('MMSLoadIncrement', { param }));
  expect(dataList?.[0]?.incrementData?.updatedItems).toContain(primaryId);
});
