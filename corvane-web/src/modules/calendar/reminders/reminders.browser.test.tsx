/*
 * Runs the reminder scheduler, its diagnostics and the per-account controller against a test
 * backend. Most tests put events into the backend, start a scheduler with a spy as `onDue`, and
 * then move the clock or reload the list to make it check again. What was shown is stored by
 * account id, so a test that restarts a scheduler uses the same id for both starts, and stopping
 * the first one comes before the second start. Clean-up is registered through `onTestFinished`,
 * which also runs when an expectation fails.
 */
import type { CalendarEventListValue } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { colleagueEmail, sampleEmail, unwrap } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { CalendarNotification } from '#common/bridge/notification.ts';
import { button, renderCalendar } from '../testing/renderCalendar.tsx';
import { useCalendarReminderDelay } from '../useCalendarReminderDelay.ts';
import { createAccountCalendarNotificationController } from './createAccountCalendarNotificationController.ts';
import { createCalendarDataReporter, createCalendarDiagnosticReporter } from './diagnostics.ts';
import { initCalendarNotification } from './scheduler.ts';
import { getNotificationContent } from './startCalendarNotifications.ts';

const minuteMs = 60_000;

/**
 * Makes an event whose reminder, 15 minutes before the start, falls due `delayMs` from now,
 * rounded up to a whole second. With a clock at 10,000,400 and a delay of 2000, the reminder is
 * due at 10,003,000 and the start is 900,000 later. A negative delay gives a reminder that is
 * already past.
 */
function eventDueIn(id: string, delayMs: number) {
  const start = Math.ceil((Date.now() + delayMs) / 1000) * 1000 + 15 * minuteMs;
  return { id, subject: id, start, end: start + 30 * minuteMs, reminderMinutes: 15 };
}

it('reminds every account while the tab shows another month, and again after a snooze', async () => {
  const shown: CalendarNotification[] = [];
  const { backend, sdk } = await renderCalendar({
    timeZone: 'UTC',
    accounts: [sampleEmail, colleagueEmail],
    bridge: {
      'notification.showCalendarNotification': (one: CalendarNotification) => shown.push(one),
    },
  });
  await button('Month').click();
  // Moves the visible calendar three months on, so that the reminders can't depend on the range
  // that the page shows.
  await page.getByRole('button', { name: 'Next', exact: true }).tripleClick();
  const shownOf = (id: string) => () => shown.filter(({ eventId }) => eventId === id);
  await backend.control.setEvents({ email: sampleEmail, events: [eventDueIn('Mine', 2000)] });
  await backend.control.setEvents({ email: colleagueEmail, events: [eventDueIn('His', 0)] });

  await expect.poll(shownOf('His')).toMatchObject([{ accountId: colleagueEmail }]);
  await expect.poll(shownOf('Mine')).toMatchObject([
    {
      accountId: sampleEmail,
      body: expect.stringMatching(/^Starting in 15 minutes \| Mine\n./),
      actionLabel: 'Snooze for 5 minutes',
    },
  ]);
  unwrap(await sdk.noticeSDK.suspendCalendarNotify({ eventId: 'Mine', suspendTime: 1 }));
  await expect.poll(shownOf('Mine')).toHaveLength(2);
  expect(shownOf('His')()).toHaveLength(1);

  const setDisabled = async (disableCalendarNotification: boolean) =>
    unwrap(await sdk.settingsSDK.settingsV2.update({ disableCalendarNotification }));
  await setDisabled(true);
  const snoozedAt = Date.now();
  unwrap(await sdk.noticeSDK.suspendCalendarNotify({ eventId: 'Mine', suspendTime: 1 }));
  const listed = sdk.calendarSDK.getCalendarNotifyEventListRM();
  // The first condition excludes the reminder time from before the snooze. The default of Infinity
  // fails the second one, so events without a reminder time don't count. The half second gives a
  // wrongly shown notification time to arrive before the count is checked.
  const isOverdue = ({ notifyTime = Infinity }) =>
    notifyTime > snoozedAt && notifyTime < Date.now() - 500;
  await expect.poll(() => listed.value.calendarEvents.some(isOverdue)).toBe(true);
  expect(shownOf('Mine')()).toHaveLength(2);
  // The snoozed reminder fell due while notifications were off, and it must appear once they are
  // on again.
  await setDisabled(false);
  await expect.poll(shownOf('Mine')).toHaveLength(3);
});

it('drops the reminder of a deleted event, and logs changes without any text of an event', async () => {
  const { backend, sdk } = await renderFeature(<div />);
  // The second event started 45 minutes ago and ended 15 minutes ago, so it is in the list and
  // gets logged but is too late for a reminder.
  const events = [eventDueIn('deleted', 60 * minuteMs), eventDueIn('over', -60 * minuteMs)];
  await backend.control.setEvents({
    email: sampleEmail,
    events: events.map((event) => ({ ...event, subject: 'Secret' })),
  });
  const lines: string[] = [];
  // Takes the lines before any hashing, which belongs to `writeCalendarDiagnostic`, so the
  // expectations can look for plain ids.
  const write = (line: string) => lines.push(line);
  const report = createCalendarDiagnosticReporter({ host: 'desktop', accountId: 'a', write });
  const model = sdk.calendarSDK.getCalendarEventListRM();
  const onDue = vi.fn();
  const stop = await initCalendarNotification(
    { getCalendarEventListRM: () => model, report, accountId: 'a' },
    onDue,
  );
  onTestFinished(stop);
  await expect.poll(() => lines.join()).toContain('"eventId":"deleted"');
  unwrap(await sdk.calendarSDK.deleteCalendarEvent({ eventId: 'deleted' }));

  // At 61 minutes the deleted event's reminder would have been due for one minute, with its start
  // still ahead. Without fake timers this call changes the date alone: timeouts and polling go on
  // in real time, which is why the tests ask the model to load instead of waiting for a timer.
  vi.setSystemTime(Date.now() + 61 * minuteMs);
  onTestFinished(() => void vi.useRealTimers());
  await model.setEventListRange(0, Date.now());
  expect(onDue).not.toHaveBeenCalled();
  // The pattern needs `reason` to come before `eventId` in the line, as it does in
  // `diagnosticFields`.
  expect(lines.filter((line) => /removed_from_list.*"deleted"/.test(line))).toHaveLength(1);
  expect(lines.join()).not.toContain('Secret');

  const reported = vi.fn(report);
  const reportData = createCalendarDataReporter(reported);
  const values: CalendarEventListValue[] = [model.value, model.value];
  // Passes the same value twice, with `isLoading` forced to false because the reporter skips
  // values that are loading. The second pass finds equal facts and must report nothing.
  for (const value of values) reportData({ ...value, isLoading: false });
  expect(reported.mock.calls.filter(([{ eventId }]) => eventId === 'over')).toHaveLength(1);
});

it('shows a reminder once across restarts, and says how much time is left when it is late', async () => {
  const { backend, sdk } = await renderFeature(<div />);
  // Starts in 15 minutes with a reminder set for 45 minutes before, so the reminder is 30 minutes
  // late at once. The text must give the time that is left, not the 45 minutes that were set.
  const late = { ...eventDueIn('late', 0), reminderMinutes: 45 };
  await backend.control.setEvents({ email: sampleEmail, events: [late] });
  const { getCalendarEventListRM } = sdk.calendarSDK;
  const onDue = vi.fn();
  const start = () =>
    initCalendarNotification({ getCalendarEventListRM, accountId: 'restarted' }, onDue);
  const stop = await start();
  await expect.poll(() => onDue.mock.calls).toHaveLength(1);
  expect(getNotificationContent(onDue.mock.lastCall?.[0][0])).toMatch(/^Starting in 15 minutes/);
  stop();
  const stopAgain = await start();
  onTestFinished(stopAgain);
  // Makes the second scheduler check a loaded list, so that its silence comes from the stored
  // times and not from missing data.
  await getCalendarEventListRM().reload();
  expect(onDue).toHaveBeenCalledTimes(1);
});

it('reminds once of an event that has started while the computer slept', async () => {
  const { backend, sdk } = await renderFeature(<div />);
  const eventOf = (id: string, startedMinutesAgo: number, minutes: number) => {
    const start = Date.now() - startedMinutesAgo * minuteMs;
    return { id, subject: id, start, end: start + minutes * minuteMs, reminderMinutes: 15 };
  };
  // Only the first is still worth a reminder. The second ended a minute ago and is past the five
  // minutes of minimum grace, and the third goes on for 29 minutes but started more than 30
  // minutes ago.
  const events = [eventOf('running', 7, 30), eventOf('over', 7, 6), eventOf('half over', 31, 60)];
  await backend.control.setEvents({ email: sampleEmail, events });
  const { getCalendarEventListRM } = sdk.calendarSDK;
  const onDue = vi.fn();
  const start = () =>
    initCalendarNotification({ getCalendarEventListRM, accountId: 'woken' }, onDue);
  const stop = await start();
  await expect.poll(() => onDue.mock.calls).toMatchObject([[[{ id: 'running' }]]]);
  expect(getNotificationContent(onDue.mock.lastCall?.[0][0])).toMatch(/^Under way for 7 minutes/);
  stop();

  // Still known after the five minutes for which every reminder is late.
  vi.setSystemTime(Date.now() + 6 * minuteMs);
  onTestFinished(() => void vi.useRealTimers());
  // The event has now run for 13 of its 30 minutes and would still be due, so the stored time
  // alone keeps it from being shown again.
  onTestFinished(await start());
  expect(onDue).toHaveBeenCalledTimes(1);
});

it('reminds of an all-day event until its first day is over', async () => {
  const { backend, sdk } = await renderFeature(<div />);
  const midnight = new Date().setHours(0, 0, 0, 0);
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime(midnight + 9 * 60 * minuteMs);
  const eventOf = (id: string, firstDay: number, days: number) => {
    // Steps by calendar days instead of 24 hours, so that the times stay at local midnight when
    // the clocks change.
    const start = new Date(midnight).setDate(new Date(midnight).getDate() + firstDay);
    const end = new Date(start).setDate(new Date(start).getDate() + days);
    return { id, subject: id, start, end, allDay: true, reminderMinutes: 15 };
  };
  // At nine o'clock the first event is within its 24 hours of grace. The other two used theirs up
  // at midnight, although the trip lasts until the end of tomorrow.
  const events = [eventOf('today', 0, 1), eventOf('yesterday', -1, 1), eventOf('trip', -1, 3)];
  await backend.control.setEvents({ email: sampleEmail, events });
  const { getCalendarEventListRM } = sdk.calendarSDK;
  const onDue = vi.fn();
  const start = () =>
    initCalendarNotification({ getCalendarEventListRM, accountId: 'all-day' }, onDue);
  const stop = await start();
  await expect.poll(() => onDue.mock.calls).toMatchObject([[[{ id: 'today' }]]]);
  expect(getNotificationContent(onDue.mock.lastCall?.[0][0])).toMatch(/^All day \| today/);
  stop();

  // At 17:00 the event is still within its grace, so the restart has to rely on the stored time.
  vi.setSystemTime(midnight + 17 * 60 * minuteMs);
  onTestFinished(await start());
  expect(onDue).toHaveBeenCalledTimes(1);
});

it('reminds of an all-day event set while the computer slept, but not of one set during its day', async () => {
  const { backend, sdk } = await renderFeature(<div />);
  const midnight = new Date().setHours(0, 0, 0, 0);
  const dayMs = 24 * 60 * minuteMs;
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime(midnight + dayMs * 0.4);
  const eventOf = (id: string, start: number) => {
    const times = { start, end: start + dayMs, allDay: true, reminderMinutes: 15 };
    return { id, subject: id, ...times };
  };
  const onDue = vi.fn();
  async function start() {
    const model = sdk.calendarSDK.getCalendarEventListRM();
    const stop = await initCalendarNotification(
      { getCalendarEventListRM: () => model, accountId: 'set late' },
      onDue,
    );
    onTestFinished(stop);
    // Those of the shared calendars.
    await expect.poll(() => model.value.calendarEvents.length).toBeGreaterThan(0);
    return { model, stop };
  }
  const setEvents = (events: ReturnType<typeof eventOf>[]) =>
    backend.control.setEvents({ email: sampleEmail, events });

  await setEvents([]);
  const { model, stop } = await start();
  const today = eventOf('today', midnight);
  // Each value gives another reminder time, 23:45 and then 23:30 of the evening before, and thus
  // another key. Both lie before the previous load at about 9:36, so neither counts as awaited.
  for (const reminderMinutes of [15, 30]) {
    await setEvents([{ ...today, reminderMinutes }]);
    await model.reload();
  }
  stop();
  // After a restart no earlier load is known, which would make the event count as awaited. It
  // stays silent because `check` also stores due reminders that it doesn't pass on.
  const restarted = await start();
  expect(onDue).not.toHaveBeenCalled();

  // The new event's reminder time, 23:45, lies after the last load on the day before, as if the
  // computer had slept through it. Today's event has used up its 24 hours.
  vi.setSystemTime(midnight + dayMs * 1.4);
  await setEvents([today, eventOf('tomorrow', midnight + dayMs)]);
  await restarted.model.reload();
  expect(onDue.mock.calls).toMatchObject([[[{ id: 'tomorrow' }]]]);
});

it('brings a snoozed reminder back that the service has not snoozed, unless dismissed', async () => {
  function Snooze() {
    const snooze = useCalendarReminderDelay();
    return ['kept', 'dismissed'].map((eventId) => (
      <button key={eventId} type="button" onClick={() => snooze({ eventId })}>
        {eventId}
      </button>
    ));
  }
  const { backend, sdk } = await renderFeature(<Snooze />);
  const events = [eventDueIn('kept', 0), eventDueIn('dismissed', 0)];
  await backend.control.setEvents({ email: sampleEmail, events });
  const model = sdk.calendarSDK.getCalendarEventListRM();
  const shown: string[] = [];
  // Snoozed times are read by account id, so the scheduler needs the id of the account that
  // snoozes.
  const stop = await initCalendarNotification(
    { getCalendarEventListRM: () => model, accountId: sampleEmail },
    (due) => shown.push(...due.map(({ id }) => id)),
  );
  onTestFinished(stop);
  await expect.poll(() => shown.toSorted()).toEqual(['dismissed', 'kept']);

  const request = 'CalendarNotifySuspendList';
  // Keeps the snooze from reaching the service, so that the reminder can come back only through
  // the locally stored time.
  await backend.control.failNext({ request, failure: { status: 500 }, times: 100 });
  await page.getByRole('button', { name: 'kept' }).click();
  await page.getByRole('button', { name: 'dismissed' }).click();
  unwrap(await sdk.noticeSDK.clearCalendarNotify({ eventIds: ['dismissed'] }));
  // Read after the clicks, so five minutes from here is no earlier than the end of the snooze,
  // while four minutes is still within it.
  const now = Date.now();
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime(now + 4 * minuteMs);
  await model.reload();
  expect(shown).toHaveLength(2);
  vi.setSystemTime(now + 5 * minuteMs);
  await model.reload();
  await expect.poll(() => shown.slice(2)).toEqual(['kept']);
  // The snooze gave the reminder a new time and so a new key. Another load must find that key
  // among those shown.
  await model.reload();
  expect(shown).toHaveLength(3);
});

it('reminds of an event that is still four weeks ahead', async () => {
  const { backend, sdk } = await renderFeature(<div />);
  const fourWeeks = 28 * 24 * 60;
  // Starts 15 minutes short of four weeks from now with a reminder of four full weeks, so it has
  // been due for 15 minutes. It is found only if the watched range reaches that far ahead.
  const far = { ...eventDueIn('far', (fourWeeks - 30) * minuteMs), reminderMinutes: fourWeeks };
  await backend.control.setEvents({ email: sampleEmail, events: [far] });
  const { getCalendarEventListRM } = sdk.calendarSDK;
  const onDue = vi.fn();
  onTestFinished(await initCalendarNotification({ getCalendarEventListRM, accountId: 'a' }, onDue));
  await expect.poll(() => onDue.mock.calls).toHaveLength(1);
});

it('runs one scheduler per account, also when it leaves or fails while starting', async () => {
  const starts: PromiseWithResolvers<EitherResult<() => void>>[] = [];
  const { subscribe } = createAccountCalendarNotificationController({
    start() {
      const started = Promise.withResolvers<EitherResult<() => void>>();
      starts.push(started);
      return started.promise;
    },
  });
  const dispose = subscribe('a');
  expect(subscribe('a')).toBe(dispose);
  // Leaves before the first start has resolved, so the next `subscribe` has to begin a second one.
  dispose();
  const second = subscribe('a');
  const stop = vi.fn();
  // The first scheduler arrives after its account has left, so it must be stopped at once.
  starts[0]?.resolve(ok(stop));
  await expect.poll(() => stop.mock.calls).toHaveLength(1);
  // A repeated call of the old function must not remove the registration that has since taken its
  // place.
  dispose();
  expect(subscribe('a')).toBe(second);

  starts[1]?.resolve(err({ code: GlobalErrCode.ACCOUNT_NOT_FOUND, reason: 'gone' }));
  // The failed start removes its registration, so a later poll begins the third start. Polls
  // before that get the second registration back and start nothing, which keeps the count exact.
  await expect.poll(() => subscribe('a')).not.toBe(second);
  expect(starts).toHaveLength(3);
});
