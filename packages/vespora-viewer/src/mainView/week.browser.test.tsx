/*
 * Checks the time grid of the week and the parts around it in a real browser: all-day row, mini
 * month, agenda, time zones, languages, reloads and focus. The clock stands at 11:20 on Wednesday
 * 10 March 2027 in a zone five hours behind UTC, and by default the week runs from Sunday 7 to
 * Saturday 13 March. Events are found by an id that equals their title. Positions are measured
 * from the layout and turned into weekday and hours, so that the expectations read as times and
 * not as pixels.
 */
import { mouse, pointIn } from 'corvane-testing/device';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type EventInstance, SLOT_GROUP_HEIGHT } from '../index.ts';
import { teamCalendar } from '../sample/mockInjectApiFactory.ts';
import {
  all,
  at,
  boxesOf,
  event,
  rangeText,
  renderViewer,
  timePoint,
} from '../testing/renderViewer.tsx';

/**
 * The exact match matters: "Previous" would otherwise find "Previous month" as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const root = { viewMode: 'week' } as const;

/** The weekday and the hours that each box of an event covers. */
function placesOf(id: string) {
  // Offsets are divided by the height of one hour, so a box from 02:00 to 03:00 on Thursday gives
  // `[4, 2, 3]`. A box outside the day columns has the weekday -1.
  return boxesOf(id).map((box) => {
    const { offsetTop = 0, offsetHeight = 0 } = box.closest<HTMLElement>('.vsg-time-event') ?? {};
    const weekday = all('.vsg-day-column').findIndex((column) => column.contains(box));
    return [weekday, offsetTop / SLOT_GROUP_HEIGHT, (offsetTop + offsetHeight) / SLOT_GROUP_HEIGHT];
  });
}

it('opens at the current time, and stays where the user scrolled through a reload', async () => {
  const { handle } = await renderViewer({ root });
  const [content] = all('.vsg-time-content');
  // The line of the current time should stand 30% below the top of the visible part. A precision
  // of -1 allows a difference of less than 5 pixels.
  expect(pointIn(all('.vsg-current-time-indicator')[0]).y).toBeCloseTo(
    pointIn(content, 0, 0.3).y,
    -1,
  );
  content?.scrollTo(0, 100);
  await handle.current?.reload();
  // 12 March is in the week already shown, so choosing it must not scroll back to the current time
  // either.
  await button('March 12, 2027').click();
  expect(content?.scrollTop).toBe(100);
});

it('selects times, at least half an hour, and days of the all-day row', async () => {
  const { selections } = await renderViewer({ root });
  // The pointer ends in Friday's column, but a selection of times stays on the day where it began.
  // 11:15 lies in the half hour that ends at 11:30, which the label shows before the release.
  const release = await mouse.hold(timePoint(4, 10), timePoint(5, 11.25));
  await expect.element(page.getByText('10:00 — 11:30')).toBeVisible();
  await release();
  // Dragged upwards: 15:45 lies in the half hour until 16:00, so the result is 14:00 to 16:00.
  await mouse.drag(timePoint(1, 15.75), timePoint(1, 14));
  await mouse.click(timePoint(2, 13));
  const cells = all('.vsg-allday-cell .vsg-day-bg');
  // From Wednesday back to Tuesday. The report is in ascending order, and its end is the start of
  // the last selected day.
  await mouse.drag(pointIn(cells[3]), pointIn(cells[2]));
  expect(selections).toEqual([
    'select 03-11 10:00 to 03-11 11:30',
    'select 03-08 14:00 to 03-08 16:00',
    'click 03-09 13:00 to 03-09 13:30',
    'select 03-09 00:00 to 03-10 00:00 all day',
  ]);
});

// Both days on which the browser's zone changes its clocks. The Sunday has 23 hours in March and
// 25 in November, and the same places are expected for both.
it.each([
  { name: 'forward', sunday: '03-14', monday: '03-15' },
  { name: 'back', sunday: '11-07', monday: '11-08' },
])('keeps the hours level when the clocks go $name', async ({ sunday, monday }) => {
  const { selections } = await renderViewer({
    root,
    day: sunday,
    events: () => [
      event('Across', `${sunday} 00:30`, `${sunday} 04:00`),
      event('Sunday', `${sunday} 09:00`, `${sunday} 10:00`),
      event('Monday', `${monday} 09:00`, `${monday} 10:00`),
      event('Late', `${sunday} 22:00`, `${monday} 00:00`),
      event('Whole day', sunday, monday),
    ],
  });
  // Places follow the clock on the wall, not the time that has passed: "Across" lasts two and a
  // half or four and a half hours, but its box reaches from 00:30 to 04:00 either way. "Late" ends
  // at 24 and leaves no empty box on Monday.
  expect(['Across', 'Sunday', 'Monday', 'Late'].flatMap(placesOf)).toEqual([
    [0, 0.5, 4],
    [0, 9, 10],
    [1, 9, 10],
    [0, 22, 24],
  ]);
  expect(boxesOf('Whole day')[0]?.parentElement?.style.gridColumn).toBe('1 / span 1');
  const labels = all('.vsg-time-label').map((label) => label.textContent);
  // 02:00 is listed exactly once, also on the day that skips it and the day that repeats it.
  // Midnight has no label.
  expect(labels.slice(0, 5)).toEqual(['', '01:00', '02:00', '03:00', '04:00']);

  // Selecting after the change must not be an hour off.
  await mouse.drag(timePoint(0, 11), timePoint(0, 11.75));
  expect(selections).toEqual([`select ${sunday} 11:00 to ${sunday} 12:00`]);
});

it('splits a night over its days, and puts longer events into a row that expands', async () => {
  await renderViewer({
    root,
    events: () => [
      event('Night', '03-08 22:00', '03-09 02:00'),
      event('Last minutes', '03-09 23:50', '03-09 23:55'),
      event('Trip', '03-09 09:00', '03-11 17:00'),
      ...['A', 'B', 'C'].map((title) => event(title, '03-10', '03-11')),
    ],
  });
  // The night gives one box for each day. The event of five minutes gets the height of half an
  // hour, and as nothing may reach below midnight, its box begins at 23:30 instead of 23:50.
  expect([...placesOf('Night'), ...placesOf('Last minutes')]).toEqual([
    [1, 22, 24],
    [2, 0, 2],
    [2, 23.5, 24],
  ]);
  const allDayRow = () => all('.vsg-allday-cell button').map((item) => item.textContent);
  // "Trip" lasts 56 hours and therefore joins the all-day events. On 10 March four events compete
  // for the row, of which two are shown and two are counted.
  expect(allDayRow()).toEqual(['Trip', 'A', '+2 more']);
  await button('+2 more').click();
  expect(allDayRow()).toEqual(['Trip', 'A', 'B', 'C']);
  // The button that had the focus is gone after expanding, so the focus has to move to its
  // counterpart, or keyboard users would lose their place.
  await expect.element(button('Show fewer all-day events')).toHaveFocus();
  await button('Show fewer all-day events').click();
  expect(allDayRow()).toHaveLength(3);
});

it('aligns the hours with labels of the host', async () => {
  await renderViewer({
    root,
    events: () => [event('Call', '03-10 12:00', '03-10 13:00')],
    view: {
      timeGutterHeaderRender: () => 'Home',
      // A gutter 120 pixels wide, set by the host. The columns of the header have to follow this
      // width, or they would no longer stand above those of the hours.
      timeGutterRender: ({ slotMetrics }) =>
        slotMetrics.groups.map(([time]) => (
          <div key={Number(time)} style={{ width: 120, height: SLOT_GROUP_HEIGHT }}>
            {time && `${time.getHours()} o'clock`}
          </div>
        )),
    },
  });
  const label = page.getByText("12 o'clock", { exact: true }).element();
  // The top of the label and the top of an event at 12:00 must coincide exactly. Horizontally,
  // half a pixel of rounding is tolerated.
  expect(pointIn(label, 0, 0).y).toBe(pointIn(boxesOf('Call')[0], 0, 0).y);
  const [header, column] = [all('.vsg-day-bg')[6], all('.vsg-day-column')[6]];
  expect(pointIn(header, 0).x).toBeCloseTo(pointIn(column, 0).x, 0);
});

it("shows and selects days and times of the host's zone in every view", async () => {
  const { handle, selections } = await renderViewer({
    // It is 01:20 on Thursday there.
    root: { ...root, timeZone: { timeZone: 'Asia/Tokyo', utcOffsetMinutes: 540 } },
    events: () => [event('Call', '03-10 12:00', '03-10 13:00')],
  });
  const today = () => all('.mini-day.today').map((day) => day.ariaLabel);
  expect(today()).toEqual(['March 11, 2027']);
  // 12:00 in the browser's zone is 17:00 UTC, and nine hours later it is 02:00 on Thursday 11
  // March. The event changes its column as well as its hours.
  expect(placesOf('Call')).toEqual([[4, 2, 3]]);
  const now = pointIn(all('.vsg-current-time-indicator')[0]);
  // 01:20 as a fraction of the 24 hours that Thursday's column covers.
  expect(now.y).toBeCloseTo(pointIn(all('.vsg-day-column')[4], 0, (1 + 20 / 60) / 24).y, 0);
  await mouse.drag(timePoint(5, 9), timePoint(5, 9.75));
  expect(selections).toEqual(['select 03-12 09:00 to 03-12 10:00']);
  await button('Call').click();
  await expect.element(page.getByText('Mar 11 Thursday 02:00 - 03:00')).toBeVisible();

  await button('Month').click();
  // Cell 11 of the month is 11 March, as the grid begins on 28 February.
  const isOnThe11th = () => {
    const { left = 0, right = 0 } = all('.vsg-day-bg')[11]?.getBoundingClientRect() ?? {};
    const { x } = pointIn(boxesOf('Call')[0]);
    return left < x && x < right;
  };
  // The length is tested first, because there is no box to measure until the month has rendered.
  await expect.poll(() => boxesOf('Call').length && isOnThe11th()).toBe(true);
  await button('Schedule').click();
  await expect
    .poll(() => all('.schedule-day').map((day) => day.textContent))
    .toEqual([expect.stringMatching(/11.*Thursday.*02:00-03:00.*Call/)]);
  await button('Day').click();
  await expect.poll(() => placesOf('Call')).toEqual([[0, 2, 3]]);

  await button('Week').click();
  // Without a zone the viewer falls back to the browser's own: the event is at 12:00 on Wednesday
  // again, and today is 10 March.
  handle.current?.setTimezone(undefined);
  await expect.poll(() => placesOf('Call')).toEqual([[3, 12, 13]]);
  expect(today()).toEqual(['March 10, 2027']);
});

it('still shows today after a weekend, unless the user has gone elsewhere', async () => {
  // `setTimeout` stays real, because `expect.poll` waits with it.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  await renderViewer({ root });
  const dayOf = (mark: string) => () => all(`.mini-day.${mark}`).map((day) => day.ariaLabel);
  function passTimeUntil(time: string) {
    // Setting the time runs no timers. Only the 15 seconds that follow let the viewer's interval
    // notice the new date.
    vi.setSystemTime(at(time));
    vi.advanceTimersByTime(15_000);
  }
  await button('March 12, 2027').click();
  // Today moves on within the week that is shown, so the user's choice of 12 March stays.
  passTimeUntil('03-11 08:00');
  await expect.poll(dayOf('today')).toEqual(['March 11, 2027']);
  expect(dayOf('selected')()).toEqual(['March 12, 2027']);
  // On Monday today leaves the shown week. As that week had contained today, the selection follows
  // to 15 March.
  passTimeUntil('03-15 08:00');
  await expect.poll(dayOf('selected')).toEqual(['March 15, 2027']);

  // The week of 3 March does not contain today: the user went there on purpose, and a new day must
  // not pull them away.
  await button('March 3, 2027').click();
  passTimeUntil('03-16 08:00');
  await expect.poll(dayOf('today')).toEqual(['March 16, 2027']);
  expect(dayOf('selected')()).toEqual(['March 3, 2027']);
});

it('tells screen readers which events a line through the title calls off', async () => {
  await renderViewer({
    root,
    events: () => [
      event('Visit', '03-10 12:00', '03-10 13:00', { status: 'cancelled' }),
      event('Course', '03-10 14:00', '03-10 15:00', { selfStatus: 'declined' }),
    ],
  });
  // The line through the title is only visible, so the state has to open the description, in front
  // of the time.
  await expect.element(button('Visit')).toHaveAccessibleDescription(/^Cancelled, .*12:00/);
  await expect.element(button('Course')).toHaveAccessibleDescription(/^Declined, .*14:00/);
});

it('marks all days with events in the mini month, and shows those of the week', async () => {
  const events = () =>
    ['03-02', '03-10', '04-01'].map((day) => event(day, `${day} 12:00`, `${day} 13:00`));
  await renderViewer({ root, events });
  const marked = () => all('.mini-day:has(.one)').map((day) => day.ariaLabel);
  // The mini month also shows 1 April, since its grid runs to 3 April. The week shows just the
  // event of 10 March.
  await expect.poll(marked).toEqual(['March 2, 2027', 'March 10, 2027', 'April 1, 2027']);
  expect(all('[data-event-id]').map((box) => box.dataset.eventId)).toEqual(['03-10']);
});

it('navigates by toolbar, mini month and day header, fetching each month once', async () => {
  const onChangeView = vi.fn();
  const { handle, list } = await renderViewer({ root, view: { onChangeView } });
  await button('Next').click();
  await button('March 18, 2027').click();
  // Each key press moves a week down, from 18 to 25 March and on to 1 April. The view follows,
  // which is why the header has a link for 2 April next.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(button('April 1, 2027')).toHaveFocus();
  await page.getByRole('link', { name: 'Fri, Apr 2, 2027' }).click();
  expect(handle.current?.getViewState()).toEqual({ selectedDate: at('04-02'), viewMode: 'day' });
  // The link has gone with the week.
  await expect.poll(() => document.activeElement).not.toBe(document.body);
  await button('Previous month').click();
  await button('Today').click();

  const fetched = list.mock.calls.map(([{ start, end }]) =>
    rangeText({ start: new Date(start), end: new Date(end) }),
  );
  // One request for each change of month: March, April, and March again on the way back. Moving
  // between weeks of March and the step to today add none.
  expect(fetched).toEqual([
    '02-28 00:00 to 04-03 23:59',
    '03-28 00:00 to 05-01 23:59',
    '02-28 00:00 to 04-03 23:59',
  ]);
  // Only the link of the day header changes the kind of view. Moving to other dates must not be
  // reported as such a change.
  expect(onChangeView.mock.calls).toEqual([['day']]);
});

it('shows the latest of overlapping reloads, and keeps its events when one fails', async () => {
  const { handle, list } = await renderViewer({ root });
  const slow = Promise.withResolvers<EventInstance[]>();
  // The answers are used up in the order of the calls: the first reload hangs, the second brings
  // "New", the third fails.
  list.mockReturnValueOnce(slow.promise);
  list.mockResolvedValueOnce([event('New', '03-10', '03-11')]);
  list.mockRejectedValueOnce(new Error('Offline'));
  const first = handle.current?.reload();
  await handle.current?.reload();
  // The older request is answered last. Waiting for `first` makes sure that its late answer has
  // been handled before the page is checked.
  slow.resolve([event('Old', '03-10', '03-11')]);
  await first;
  // A failed request must neither reject here nor clear the events on the page.
  await handle.current?.reload();
  await expect.element(button('New')).toBeVisible();
  expect(boxesOf('Old')).toEqual([]);
});

it('moves and scrolls to an event of another week on request', async () => {
  const { handle } = await renderViewer({
    root,
    events: () => [event('Night', '03-18 22:30', '03-18 23:30')],
  });
  // The event is in the following week, so it has no element until the view has moved there. At
  // 22:30 it also needs scrolling to be visible as a whole.
  handle.current?.showEvent({ id: 'Night', start: at('03-18 22:30') });
  await expect.element(button('Night')).toBeInViewport({ ratio: 1 });
});

it('moves the focus to the next event when the one that has it is removed', async () => {
  let titles = ['First', 'Second', 'Third'];
  const { handle, list } = await renderViewer({ root });
  async function show(...shown: string[]) {
    titles = shown;
    await handle.current?.reload();
  }
  // `titles` is read at each call, so `show` has to assign it before it reloads.
  list.mockImplementation(async () =>
    titles.map((title, index) => event(title, `03-10 1${index}:00`, `03-10 1${index}:30`)),
  );
  await show('First', 'Second', 'Third');
  await button('Second').click();
  // Escape closes the card that the click has opened and gives the focus back to the event, from
  // where the removal can be followed.
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Second')).toHaveFocus();
  await show('First', 'Third');
  // The events that follow come first. When none of them is left, as in the next step, the nearest
  // one before takes the focus.
  await expect.element(button('Third')).toHaveFocus();
  await show('First');
  await expect.element(button('First')).toHaveFocus();
});

it('is busy until the host is ready and has sent the events of the range', async () => {
  const { handle, list } = await renderViewer({ root: { viewMode: 'agenda' } });
  const isBusy = () => all('[aria-busy="true"]').length > 0;
  const empty = page.getByText('No events for the rest of this month');
  await expect.element(empty).toBeVisible();
  expect(isBusy()).toBe(false);

  // A host that answers `undefined` is not ready yet. That must look like loading, and not like a
  // month without events.
  list.mockResolvedValueOnce(undefined);
  await button('Next').click();
  await expect.element(empty).not.toBeInTheDocument();
  expect(isBusy()).toBe(true);
  await handle.current?.reload();
  await expect.element(empty).toBeVisible();
  expect(isBusy()).toBe(false);
});

it('lists the rest of the month, and hides an unchecked calendar everywhere', async () => {
  const { update } = await renderViewer({
    root: { viewMode: 'agenda' },
    events: () => [
      event('Earlier', '03-09 09:00', '03-11 10:00'),
      event('Crew', '03-31 09:00', '03-31 10:00', { navId: teamCalendar.navId }),
      event('Declined', '03-10', '03-11', { selfStatus: 'declined' }),
      event('Secret', '03-10 09:30', '03-10 11:00', { privilege: 0 }),
      event('Review', '03-10 09:00', '03-10 10:00'),
      event('April', '04-01 09:00', '04-01 10:00'),
    ],
  });
  // "Earlier" is missing although it lasts until 11 March, because it began before the selected
  // day, and "April" belongs to the next month. On each day timed events precede those of the
  // whole day. "Review" and "Secret" overlap from 09:30 to 10:00, so both are marked.
  expect(all('.schedule-date, .schedule-row').map((row) => row.textContent)).toEqual([
    '10Mar, Wednesday',
    '09:00-10:00(Conflict)Review',
    "09:30-11:00(Conflict)You don't have access to this event",
    'All dayDeclined',
    '31Mar, Wednesday',
    '09:00-10:00Crew',
  ]);
  const hasDot = () => button('March 31, 2027').element().querySelector('.one') !== null;
  expect(hasDot()).toBe(true);

  await page.getByRole('checkbox', { name: 'Harbour crew' }).click();
  expect([boxesOf('Crew'), hasDot()]).toEqual([[], false]);
  // The host gets the complete calendar with just `checked` changed, and gets it once.
  expect(update).toHaveBeenCalledExactlyOnceWith(teamCalendar.navId, {
    ...teamCalendar,
    checked: false,
  });
  await button('March 31, 2027').click();
  await expect.element(page.getByText('No events for the rest of this month')).toBeVisible();
  await button('Next').click();
  await expect.element(page.getByText('April', { exact: true })).toBeVisible();
  await button('Previous').click();
  await button('Month').click();
  // The grid of March includes 1 April, so that event has a box, while the crew's event on 31
  // March stays hidden in this view too.
  expect([boxesOf('Crew').length, boxesOf('April').length]).toEqual([0, 1]);
});

it('switches its texts, dates and first weekday without changing those of the page', async () => {
  const { default: dayjs } = await import('dayjs');
  // Loading the file makes French known to dayjs without making it the current language, so the
  // last check still expects `en`.
  await import('dayjs/locale/fr.js');
  const { handle } = await renderViewer({ root });
  const headers = () => all('.week-header').map((header) => header.textContent);
  handle.current?.setLocale('zh-Hans');
  await expect.element(button('今天')).toBeVisible();
  // In Chinese the week begins on Monday 8 March. That day opens a lunar month and shows the
  // month's name, where the others show the lunar day.
  expect(headers().slice(0, 3)).toEqual(['周一8二月', '周二9初二', '周三今初三']);
  handle.current?.setLocale('fr_FR');
  await expect.element(button('Aujourd’hui')).toBeVisible();
  expect([headers()[0], dayjs.locale()]).toEqual(['lun.8', 'en']);
});

it('shows lunar dates in the months of traditional Chinese too', async () => {
  await renderViewer({ root: { ...root, language: 'zh_HK' } });
  await button('月').click();
  const lunarTexts = () => all('.month-date-header .lunar').map((date) => date.textContent);
  // The texts for 8 and 9 March, the first and second day of the lunar month.
  await expect.poll(lunarTexts).toEqual(expect.arrayContaining(['二月', '初二']));
});

it("follows the host's first weekday, and hides lunar dates on request", async () => {
  const { list } = await renderViewer({
    root: { ...root, language: 'zh_CN', weekStart: 6, showLunar: false },
  });
  const headers = all('.week-header').map((header) => header.textContent);
  // A week from Saturday 6 to Friday 12 March. The bare numbers show that the lunar dates are
  // gone, though the language is Chinese.
  expect([headers[0], headers[6]]).toEqual(['周六6', '周五12']);
  expect(all('.mini-header span')[0]?.textContent).toBe('六');
  const [{ start = 0, end = 0 } = {}] = list.mock.lastCall ?? [];
  // With another first weekday, the requested range still has to cover the whole shown week.
  expect([start <= +at('03-06'), end >= +at('03-12 23:59')]).toEqual([true, true]);
});

it('wraps the titles of events that stand side by side, and has them whole in a tooltip', async () => {
  const titles = ['Capacity planning', 'Budget', 'Interview', 'Inspection'];
  await renderViewer({
    root,
    events: () => titles.map((title) => event(title, '03-10 12:00', '03-10 14:00')),
  });
  for (const title of titles) {
    const text = page.getByText(title).element();
    // Scroll sizes equal to the client sizes mean that no part of the title overflows, neither
    // sideways nor below.
    expect([text.scrollWidth, text.scrollHeight]).toEqual([text.clientWidth, text.clientHeight]);
    expect(text.closest('[title]')?.getAttribute('title')).toBe(`${title}\n12:00-14:00`);
  }
});

it('cuts off the titles of six events that share a narrow day', async () => {
  const titles = ['Capacity', 'Budget', 'Interview', 'Inspection', 'Draught', 'Rota'];
  await renderViewer({
    root,
    events: () => titles.map((title) => event(title, '03-10 12:00', '03-10 14:00')),
  });
  // A narrower window leaves six events side by side too little width for their titles.
  await page.viewport(900, 720);
  for (const title of titles) {
    const text = page.getByText(title).element().getBoundingClientRect();
    const box = page.getByRole('button', { name: title }).element().getBoundingClientRect();
    // The title may be cut, but it must keep some width and must not run into the neighbouring
    // event.
    expect(text.width).toBeGreaterThan(0);
    expect(text.left).toBeGreaterThanOrEqual(box.left);
    expect(text.right).toBeLessThanOrEqual(box.right);
  }
});
