/*
 * Drives the calendar's print and PDF buttons in a browser against a test backend. For a printout,
 * the system's print function is replaced by a spy; once it has been called the sheet can be read
 * from the page, and a simulated `afterprint` event must then remove it. Tests that depend on the
 * current date set the device's clock before they render the calendar.
 */
import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { setDeviceClock } from 'corvane-testing/device';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { all, boxesOf, button, renderCalendar } from '../testing/renderCalendar.tsx';

async function print() {
  const systemPrint = vi.spyOn(window, 'print').mockImplementation(() => undefined);
  onTestFinished(() => systemPrint.mockRestore());
  // Spying on a method that is already spied on returns the same spy, so calls from an earlier
  // print would count towards the one awaited below.
  systemPrint.mockClear();
  await button('Print').click();
  // Polled, because the call may come long after the click, as when events are still loading.
  await expect.poll(() => systemPrint.mock.calls).toHaveLength(1);
}

async function finishPrinting() {
  // The mocked function opens no dialog, so the event that follows its closing has to be sent by
  // hand.
  dispatchEvent(new Event('afterprint'));
  await expect.poll(() => all('[data-calendar-print]')).toEqual([]);
}

/** The listed days, as their heading followed by their events. */
const readDayList = () =>
  all('[data-calendar-print] section').map((day) =>
    [...day.children].map((line) => line.getAttribute('data-printed-event') ?? line.textContent),
  );

it("prints a week in which the clocks of the account's zone change, on a device in another one", async () => {
  await setDeviceClock('Europe/Berlin', '2027-03-16T16:20');
  const { addEvent, sdk } = await renderCalendar({ timeZone: 'America/New_York' });
  sdk.globalConfigSDK.updateUserSetting({ weekStart: 0 });
  // New York moves to summer time on Sunday the 14th, and is then five hours behind Berlin.
  await addEvent('Brunch', '2027-03-14 10:00', '2027-03-14 11:00');
  await addEvent('Holiday', '2027-03-15', '2027-03-15');
  // Runs past the end of the week, which starts on a Sunday here, so only the 19th and 20th can
  // list it.
  await addEvent('Fair', '2027-03-19', '2027-03-22');
  await addEvent('Late', '2027-03-16 23:00', '2027-03-17 00:00');
  await addEvent('Early', '2027-03-18 00:00', '2027-03-18 00:30');
  await addEvent('Night shift', '2027-03-18 22:00', '2027-03-19 06:00');
  // Both events touch a midnight without crossing it, so each has a single box: Late ends as the
  // 17th begins, Early starts with the 18th.
  await expect.poll(() => boxesOf('Early')).toHaveLength(1);
  expect(boxesOf('Late')).toHaveLength(1);

  await print();
  // Wednesday the 17th has no entry because no event reaches into it. Night shift is listed under
  // both of its days, the second time with the hour at which it ends.
  expect(readDayList()).toEqual([
    ['Sunday, March 14', '10:00 Brunch'],
    ['Monday, March 15', 'Holiday'],
    ['Tuesday, March 16', '23:00 Late'],
    ['Thursday, March 18', '00:00 Early', '22:00 Night shift'],
    ['Friday, March 19', '— 06:00 Night shift', 'Fair'],
    ['Saturday, March 20', 'Fair'],
  ]);
  // Both events last one hour, so top divided by height is the starting hour at any scale. Brunch
  // must give 10, although only 9 hours have passed since midnight on the day the clocks change:
  // boxes follow the clock, not the elapsed time.
  const hourOf = ({ style }: HTMLElement) =>
    Number.parseFloat(style.top) / Number.parseFloat(style.height);
  expect(all('[data-printed-event="Brunch"]').map(hourOf)).toEqual([10]);
  expect(all('[data-printed-event="Late"]').map(hourOf)).toEqual([23]);
  const sheet = all('[data-calendar-print]')[0]?.textContent;
  expect(sheet).toContain('Mar 14, 2027 - Mar 20');
  expect(sheet).toContain('America/New_York (UTC-04:00)');
  await finishPrinting();
});

it('prints a week only once its events are there, and never one that could not be loaded', async () => {
  await setDeviceClock('UTC', '2027-03-26T11:20');
  const { addEvent, backend } = await renderCalendar({ timeZone: 'UTC' });
  await addEvent('Fair', '2027-03-30 10:00', '2027-03-30 11:00');
  // Keeps the events of the next week from arriving, so that the click on Print has to wait for
  // them.
  await backend.control.hold({ request: 'CalendarQueryCalendarEventsByDateRange' });
  await button('Next').click();
  // Not awaited yet, since it can only resolve after the release further down.
  const printed = print();
  await expect.element(page.getByText('Print: working on it…')).toBeVisible();
  // An impatient click makes no second offer to print.
  await button('Print').click();
  expect(all('[data-calendar-print]')).toEqual([]);
  await backend.control.release({ request: 'CalendarQueryCalendarEventsByDateRange' });
  await printed;
  expect(readDayList()).toEqual([['Tuesday, March 30', '10:00 Fair']]);
  await finishPrinting();
  // Waits until the earlier messages are gone, so that the error counted below can only come from
  // the failed load.
  await expect.poll(() => all('.ant-message-notice')).toEqual([]);

  // The events of the next month can't be loaded any more, so the click has to end in one error
  // and no sheet.
  await backend.stopService();
  await button('Next month').click();
  await button('Print').click();
  await expect.poll(() => all('.ant-message-error')).toHaveLength(1);
  expect(all('[data-calendar-print]')).toEqual([]);
});

it("lists every day whose events don't fit into the printed month", async () => {
  await setDeviceClock('UTC', '2027-03-10T11:20');
  const { addEvent } = await renderCalendar({ timeZone: 'UTC' });
  // Six talks are one more than the five rows of the month's grid, and the night shift is the
  // seventh event of that day.
  for (const hour of [10, 11, 12, 13, 14, 15]) {
    await addEvent('Talk', `2027-03-09 ${hour}:00`, `2027-03-09 ${hour}:30`);
  }
  await addEvent('Night shift', '2027-03-09 22:00', '2027-03-10 06:00');
  await expect.poll(() => boxesOf('Night shift').length).toBeGreaterThan(0);
  await button('Month').click();
  await print();
  // Each pair is a heading and its number of events. The 10th is listed for the night shift alone:
  // a block keeps its row over all its days, and this row is past the fifth.
  expect(readDayList().map((day) => [day[0], day.length - 1])).toEqual([
    ['Tuesday, March 9', 7],
    ['Wednesday, March 10', 1],
  ]);
  await finishPrinting();
});

it('downloads the list view as the PDF of its month', async () => {
  await setDeviceClock('UTC', '2027-03-09T11:20');
  const { backend } = await renderCalendar();
  await button('Schedule').click();
  await button('Download as PDF').click();
  // The parameters are encoded like a form, so the order of the keys and the escaping of the JSON
  // and commas have to match too. The month counts from 1, so 3 is March.
  const query = new URLSearchParams({
    userView: '3',
    viewDate: '{"hr":0,"min":0,"sec":0,"y":2027,"m":3,"d":9}',
    folders: '1,vessels,personal',
  });
  const url = `${backend.serviceUrl}/corvane/internalLinks/downloadCalendarPdf?${query}`;
  await expect
    .poll(() => backend.callsOf('downloadFile.downloadAttachment'))
    .toEqual([[sampleEmail, url, 'calendar.pdf', expect.any(String)]]);
  await expect.poll(() => all('.ant-message-success')).toHaveLength(1);
});

it('downloads the PDF once the calendars are there', async () => {
  const backend = await connectTestBackend();
  const request = 'CalendarQueryCalendarFolders';
  // Held before the window is rendered, so the click happens while the calendars are still
  // loading.
  await backend.control.hold({ request });
  await renderMainWindow({ url: '/calendar', backend });
  await button('Download as PDF').click();
  await expect.element(page.getByText('Download as PDF: working on it…')).toBeVisible();
  await backend.control.release({ request });
  // The key 1 picks the second argument of the call, the URL. It has to name all the calendars,
  // although none was there at the click.
  await expect
    .poll(() => backend.callsOf('downloadFile.downloadAttachment'))
    .toMatchObject([{ 1: expect.stringMatching(/&folders=1%2Cvessels%2Cpersonal$/) }]);
});
