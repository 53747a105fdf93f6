import {
  createTestEvent,
  openEventList,
  startTestSdk,
  unwrap,
  whenLoaded,
  zonedTime,
} from 'corvane-testing/node';
import { dayjs } from 'corvane-utils';
import { expect, it, vi } from 'vitest';

const rangeKey = 'CalendarQueryCalendarEventsByDateRange';
const weekly = { freq: 'WEEKLY', interval: 1, weekStart: 1, count: 3 } as const;

it('loads a range once the calendars arrive, and gives each caller a range of their own', async () => {
  await using test = await startTestSdk();
  const { calendarSDK } = test.sdk;
  const [today, later] = [
    calendarSDK.getCalendarEventListRM(),
    calendarSDK.getCalendarEventListRM(),
  ];
  const range = [Date.now(), Date.now() + 7 * 86_400_000] as const;
  await today.setEventListRange(...range);
  await vi.waitFor(() => expect(today.value.calendarEvents).not.toEqual([]));
  await today.setEventListRange(...range);
  await later.setEventListRange(zonedTime('2031-03-01'), zonedTime('2031-03-02'));
  expect(test.sent(rangeKey)).toHaveLength(2);

  const inFolder = (id: string) =>
    today.value.calendarEvents.find((each) => each.detail.folderId === id);
  expect(inFolder('1')).toMatchObject({ show: true, canViewDetail: true });
  expect(inFolder('mei-tanaka')).toMatchObject({ canViewDetail: false, detail: { subject: '' } });
  await calendarSDK.getCalendarFolderRM().updateCalendarFolder({ id: 'vessels', selected: false });
  expect(inFolder('vessels')?.show).toBe(false);
  expect(test.sent(rangeKey)).toHaveLength(2);
});

it.each([
  ['Europe/Berlin', '2031-03-23', ['03-23 08:00', '03-30 07:00', '04-06 07:00']],
  ['Africa/Cairo', '2031-04-18', ['04-18 07:00', '04-25 06:00', '05-02 06:00']],
  ['Australia/Sydney', '2031-03-30', ['03-29 22:00', '04-05 23:00', '04-12 23:00']],
])(
  'keeps the hour and the days of a series when the clocks change in %s',
  async (zone, day, utc) => {
    await using test = await startTestSdk();
    const { calendarSDK } = test.sdk;
    const series = {
      startTimestamp: zonedTime(`${day} 09:00`, zone),
      endTimestamp: zonedTime(`${day} 10:00`, zone),
      recurrenceRule: weekly,
    };
    await createTestEvent(calendarSDK, { ...series, subject: 'Timed' }, zone);
    await createTestEvent(calendarSDK, { ...series, subject: 'All day', allDay: true }, zone);

    const { titled } = await openEventList(calendarSDK, '2031-03-01', '2031-06-01');
    const timed = await titled('Timed');
    expect(timed.map(({ start }) => dayjs.utc(start).format('MM-DD HH:mm'))).toEqual(utc);
    const dayOf = (time: number) =>
      dayjs.safeTz(time, { timeZone: zone, utcOffsetMinutes: 0 }).date();
    expect((await titled('All day')).map(({ start, end }) => [dayOf(start), dayOf(end)])).toEqual(
      timed.map(({ start }) => [dayOf(start), dayOf(start)]),
    );
  },
);

it('does not let an older load bring a deleted event back, nor a failed one empty the list', async () => {
  await using test = await startTestSdk();
  const { calendarSDK } = test.sdk;
  const eventId = await createTestEvent(calendarSDK, { subject: 'Gone' });
  await createTestEvent(calendarSDK, { subject: 'Kept' });
  const { list, titled } = await openEventList(calendarSDK, '2031-03-03', '2031-03-04');
  const held = test.holdNext(rangeKey);
  list.reload();
  await held.handled;
  unwrap(await calendarSDK.deleteCalendarEvent({ eventId }));
  held.release();
  expect(await titled('Gone')).toEqual([]);

  test.service.control.failNext({ request: rangeKey, failure: { status: 400 } });
  list.reload();
  expect(await titled('Kept')).toHaveLength(1);
  expect(list.value.error).toBeDefined();
});

it('hides declined events when the user says so, but still finds them', async () => {
  await using test = await startTestSdk();
  const { calendarSDK, globalConfigSDK } = test.sdk;
  const subject = 'Expenses tool demonstration';
  const [from = '', to = ''] = [-8, 8].map((days) => dayjs().add(days, 'day').format('YYYY-MM-DD'));
  const { titled } = await openEventList(calendarSDK, from, to);
  const own = async () => (await titled(subject)).filter(({ folderId }) => folderId === '1');
  expect(await own()).toHaveLength(1);
  const settings = globalConfigSDK.getUserSettingRM();
  const userSetting = { ...settings.value.userSetting, showRejectedEvents: false };
  settings.setValue({ ...settings.value, userSetting });
  expect(await own()).toEqual([]);

  const search = calendarSDK.getSearchCalendarEventListRM('EXPENSES');
  void search.setKeyword('EXPENSES');
  expect((await whenLoaded(search)).calendarEvents).toMatchObject([{ detail: { subject } }]);
  expect(calendarSDK.getSearchCalendarEventListRM('EXPENSES')).toBe(search);
});
