import type { CalendarEventListValue } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { colleagueEmail, sampleEmail, unwrap } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { CalendarNotification } from '#common/bridge/notification.ts';
import { button, renderCalendar } from '../testing/renderCalendar.tsx';
import { createAccountCalendarNotificationController } from './createAccountCalendarNotificationController.ts';
import { createCalendarDataReporter, createCalendarDiagnosticReporter } from './diagnostics.ts';
import { initCalendarNotification } from './scheduler.ts';
import { getNotificationContent } from './startCalendarNotifications.ts';

const minuteMs = 60_000;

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
  const isOverdue = ({ notifyTime = Infinity }) =>
    notifyTime > snoozedAt && notifyTime < Date.now() - 500;
  await expect.poll(() => listed.value.calendarEvents.some(isOverdue)).toBe(true);
  expect(shownOf('Mine')()).toHaveLength(2);
  await setDisabled(false);
  await expect.poll(shownOf('Mine')).toHaveLength(3);
});

it('drops the reminder of a deleted event, and logs changes without any text of an event', async () => {
  const { backend, sdk } = await renderFeature(<div />);
  const events = [eventDueIn('deleted', 60 * minuteMs), eventDueIn('over', -60 * minuteMs)];
  await backend.control.setEvents({
    email: sampleEmail,
    events: events.map((event) => ({ ...event, subject: 'Secret' })),
  });
  const lines: string[] = [];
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

  vi.setSystemTime(Date.now() + 61 * minuteMs);
  onTestFinished(() => void vi.useRealTimers());
  await model.setEventListRange(0, Date.now());
  expect(onDue).not.toHaveBeenCalled();
  expect(lines.filter((line) => /removed_from_list.*"deleted"/.test(line))).toHaveLength(1);
  expect(lines.join()).not.toContain('Secret');

  const reported = vi.fn(report);
  const reportData = createCalendarDataReporter(reported);
  const values: CalendarEventListValue[] = [model.value, model.value];
  for (const value of values) reportData({ ...value, isLoading: false });
  expect(reported.mock.calls.filter(([{ eventId }]) => eventId === 'over')).toHaveLength(1);
});

it('shows a reminder once across restarts, and says how much time is left when it is late', async () => {
  const { backend, sdk } = await renderFeature(<div />);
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
  await getCalendarEventListRM().reload();
  expect(onDue).toHaveBeenCalledTimes(1);
});

it('reminds of an event that is still four weeks ahead', async () => {
  const { backend, sdk } = await renderFeature(<div />);
  const fourWeeks = 28 * 24 * 60;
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
  dispose();
  const second = subscribe('a');
  const stop = vi.fn();
  starts[0]?.resolve(ok(stop));
  await expect.poll(() => stop.mock.calls).toHaveLength(1);
  dispose();
  expect(subscribe('a')).toBe(second);

  starts[1]?.resolve(err({ code: GlobalErrCode.ACCOUNT_NOT_FOUND, reason: 'gone' }));
  await expect.poll(() => subscribe('a')).not.toBe(second);
  expect(starts).toHaveLength(3);
});
