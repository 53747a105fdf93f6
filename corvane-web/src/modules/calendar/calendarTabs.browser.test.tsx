import { colleagueEmail, sampleEmail } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { buildDefaultEventTime } from './buildDefaultEventTime.ts';
import { useCalendarReminderDelay } from './useCalendarReminderDelay.ts';

it.each([
  [10, 30, 0, '2026-03-02T10:30'],
  [10, 30, 5, '2026-03-02T11:00'],
  [9, 0, 1, '2026-03-02T09:30'],
  [23, 50, 0, '2026-03-03T00:00'],
])('starts an event created at %i:%i:%i at %s', (hr, min, sec, start) => {
  const startTimestamp = new Date(start).getTime();
  expect(
    buildDefaultEventTime({ eventStartBaseTime: { y: 2026, m: 3, d: 2, hr, min, sec } }),
  ).toEqual({
    startTimestamp,
    endTimestamp: startTimestamp + 30 * 60_000,
  });
});

it("snoozes a reminder in the reminder's account", async () => {
  function Reminders() {
    const delay = useCalendarReminderDelay();
    return [colleagueEmail, 'gone@x.example'].map((accountId) => (
      <button key={accountId} type="button" onClick={() => delay({ eventId: '7', accountId })}>
        {accountId}
      </button>
    ));
  }
  const { backend } = await renderFeature(<Reminders />, {
    accounts: [sampleEmail, colleagueEmail],
  });
  const start = Date.now() + 600_000;
  const event = { id: '7', subject: 'Review', start, end: start, reminderMinutes: 15 };
  await backend.control.setEvents({ email: colleagueEmail, events: [event] });
  const earliest = Date.now() + 300_000;
  await page.getByRole('button', { name: 'gone@x.example' }).click();
  await expect.element(page.getByText(/error code/)).toBeVisible();
  await page.getByRole('button', { name: colleagueEmail }).click();
  await expect.element(page.getByText(/again in 5 minutes/)).toBeVisible();
  const { dataList } = await backend.requestAs(colleagueEmail, 'CalendarGetNotifyList', {
    storageOwner: colleagueEmail,
    storageType: 'corvane_mt_calendar',
  });
  expect(dataList[0]?.notifyTime).toBeGreaterThanOrEqual(earliest);
});
