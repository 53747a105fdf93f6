/*
 * Drives the month view with mouse, touch and keyboard, and compares what the page shows and what
 * the host is told. The expected days rest on a grid of five weeks, from Sunday 28 February to
 * Saturday 3 April 2027, in which `monthCell(row, column)` is the day 7 × row + column after the
 * first. Slots that the viewer reports arrive as text in `selections`, in order. The last but one
 * test switches that report off, so that the viewer makes drafts itself.
 */
import { dark, tokens } from 'corvane-design-tokens';
import { finger, mouse, pointIn } from 'corvane-testing/device';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createSampleEvents, teamCalendar } from '../sample/mockInjectApiFactory.ts';
import {
  all,
  at,
  boxesOf,
  event,
  monthCell,
  rangeText,
  renderViewer,
} from '../testing/renderViewer.tsx';

/**
 * Six events on each of the 35 days of the grid, more than a day has room for in the default
 * window.
 */
const busyMonth = () => createSampleEvents({ start: +at('02-28'), end: +at('04-03') }, 6);

it('hides what does not fit a day behind an overlay, and shows more in a taller window', async () => {
  const onOverlayChange = vi.fn();
  const { selections } = await renderViewer({ events: busyMonth, view: { onOverlayChange } });
  const more = page.getByRole('button', { name: '+3 more' });
  // Three of the six events fit, so every day has its own button. Index 10 is ten days after 28
  // February, which is 10 March.
  expect(more.elements()).toHaveLength(35);

  await more.nth(10).click();
  const overlay = page.getByRole('dialog', { name: 'Wed, Mar 10, 2027' });
  // The overlay lists the whole day, including the three events that the cell shows already.
  expect(overlay.getByRole('button').elements()).toHaveLength(6);
  await userEvent.keyboard('{Escape}');
  await expect.element(more.nth(10)).toHaveFocus();

  await more.nth(10).click();
  await expect.element(overlay).toBeVisible();
  // The button toggles: this click must close the overlay, and not close and reopen it.
  await more.nth(10).click();
  await expect.element(overlay).not.toBeInTheDocument();

  // The last day lies in the bottom right corner, where the overlay has to shift to stay inside
  // the window.
  await more.last().click();
  await expect.element(page.getByRole('dialog')).toBeInViewport({ ratio: 1 });
  await page.getByText('Sun', { exact: true }).click();
  // Three openings, closed by Escape, by the button and by a click outside. Each change is
  // reported once, and none of these clicks may count as a selection of a day.
  expect(onOverlayChange.mock.calls.flat()).toEqual([true, false, true, false, true, false]);
  expect(selections).toEqual([]);

  await page.viewport(1280, 1080);
  await expect.poll(() => all('.vsg-show-more')).toEqual([]);
});

it('leaves the focus in a text beside the calendar, from which Escape closes the overlay', async () => {
  await renderViewer({ events: busyMonth });
  const text = document.body.appendChild(document.createElement('textarea'));
  const more = page.getByRole('button', { name: '+3 more' }).nth(10);
  // The application keeps the focus in the text in the same way.
  more.element().addEventListener('mousedown', (press) => press.preventDefault());
  text.focus();
  // Because the default of `mousedown` is prevented, the click opens the overlay while the focus
  // stays in the text. Keys therefore go to the text, and Escape has to work from there.
  await more.click();
  const overlay = page.getByRole('dialog');
  const hiddenEvent = overlay.getByRole('button').last();
  await expect.element(hiddenEvent).toBeVisible();
  hiddenEvent.element().addEventListener('mousedown', (press) => press.preventDefault());
  await hiddenEvent.click();
  await expect.poll(() => all('[role="dialog"]')).toHaveLength(2);
  // Escape closes one layer at a time: first the card, then the overlay beneath it. The letters
  // typed before and after show that the text had the focus throughout.
  await userEvent.keyboard('a{Escape}');
  await expect.poll(() => all('[role="dialog"]')).toHaveLength(1);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => all('[role="dialog"]')).toEqual([]);
  await userEvent.keyboard('b');
  expect(text.value).toBe('ab');
  // The text was added to the body directly, outside what `renderViewer` renders, so the test
  // removes it itself.
  text.remove();
});

it('keeps the overlay open behind the card of one of its events', async () => {
  await renderViewer({ events: busyMonth });
  await page.getByRole('button', { name: '+3 more' }).nth(10).click();
  const overlay = page.getByRole('dialog', { name: 'Wed, Mar 10, 2027' });
  const hiddenEvent = overlay.getByRole('button').last();
  await hiddenEvent.click();
  const card = page.getByRole('dialog').last();
  // A click near the card's corner must count as inside both layers. Escape then closes the card
  // alone, and the focus returns to the event in the overlay, which must still exist for that.
  await card.click({ position: { x: 4, y: 4 } });
  await userEvent.keyboard('{Escape}');
  await expect.element(hiddenEvent).toHaveFocus();

  await hiddenEvent.click();
  // Unlike Escape, a single click outside closes the card and the overlay together.
  await page.getByText('Sun', { exact: true }).click();
  await expect.poll(() => all('[role="dialog"]')).toEqual([]);
});

it('reports days in ascending order, whichever way they were selected', async () => {
  const { selections } = await renderViewer();
  // Dragged backwards from 11 to 9 March. The bars are checked while the button is still down,
  // since they are gone after the release.
  const release = await mouse.hold(monthCell(1, 4), monthCell(1, 2));
  await expect.poll(() => all('.selected-bar').length).toBe(3);
  await release();
  // Backwards across weeks too, from 15 to 5 March.
  await mouse.drag(monthCell(2, 1), monthCell(0, 5));
  // A double click is reported as one `click` followed by one `doubleClick`, not as two clicks.
  await mouse.doubleClick(monthCell(3, 0));
  await expect
    .poll(() => selections)
    .toEqual([
      'select 03-09 00:00 to 03-11 00:00',
      'select 03-05 00:00 to 03-15 00:00',
      'click 03-21 00:00 to 03-21 00:00',
      'doubleClick 03-21 00:00 to 03-21 00:00',
    ]);
  expect(all('.selected-bar')).toEqual([]);
});

it('selects nothing from an event, its card, the right button or a cancelled gesture', async () => {
  const { selections } = await renderViewer({
    events: () => [event('Review', '03-09 10:00', '03-09 11:00')],
  });
  await mouse.doubleClick(pointIn(boxesOf('Review')[0]));
  const card = page.getByRole('dialog').element();
  await mouse.drag(pointIn(card, 0.1, 0.9), pointIn(card, 0.9, 0.9));
  await mouse.click(monthCell(4, 0), { button: 'right' });
  // Escape comes while the button is held, so the release that follows must not report 29 to 31
  // March.
  const release = await mouse.hold(monthCell(4, 1), monthCell(4, 3));
  await userEvent.keyboard('{Escape}');
  await release();
  // An ordinary click at the end shows that selecting still works after the cancelled gesture. As
  // its report comes last, a wrong one from the steps above would stand before it.
  await mouse.click(monthCell(4, 6));
  await expect.poll(() => selections).toEqual(['click 04-03 00:00 to 04-03 00:00']);
});

it('selects by a long touch, and by the mouse again afterwards', async () => {
  const { selections } = await renderViewer();
  // A short touch selects nothing, so 28 February is missing from the expected list.
  await finger.down(monthCell(0, 0));
  await finger.up();
  // The timers are replaced before the finger goes down, so that the wait for a long touch runs on
  // the fake clock. The real ones return before `expect.poll`, which needs them to retry.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await finger.down(monthCell(1, 1));
  vi.advanceTimersByTime(250);
  vi.useRealTimers();
  await finger.move(monthCell(1, 3));
  await finger.up();
  await mouse.drag(monthCell(2, 1), monthCell(2, 2));
  await expect
    .poll(() => selections)
    .toEqual(['select 03-08 00:00 to 03-10 00:00', 'select 03-15 00:00 to 03-16 00:00']);
});

it('lays long events over their days, also across weeks and a clock change', async () => {
  await renderViewer({
    events: () => [
      event('Fair', '03-12', '03-17'),
      event('Until midnight', '03-02 22:00', '03-03 00:00'),
      event('Night shift', '03-04 22:00', '03-05 00:30'),
    ],
  });
  const columnsOf = (id: string) => boxesOf(id).map((box) => box.parentElement?.style.gridColumn);
  // The end is exclusive: the fair covers 12 to 16 March. That is Friday and Saturday in one week,
  // then Sunday to Tuesday in the next, where the clocks change on the Sunday.
  expect(columnsOf('Fair')).toEqual(['6 / span 2', '1 / span 3']);
  // An event that ends at midnight does not reach into the next day, but half an hour past
  // midnight is enough for a second column.
  expect(columnsOf('Until midnight')).toEqual(['3 / span 1']);
  expect(columnsOf('Night shift')).toEqual(['5 / span 2']);
});

it('shows day marks and what each kind of event may show', async () => {
  await renderViewer({
    events: () => [
      event('Leave', '03-01', '03-02', { navId: teamCalendar.navId }),
      event('Timed', '03-02 09:00', '03-02 10:00', { originSubject: 'Subject' }),
      event('Untitled', '03-03 09:00', '03-03 10:00', { title: '', originSubject: '' }),
      event('Future', '03-04', '03-05', { calendarTypeVersion: 2 }),
      event('Orphan', '03-05', '03-06', { navId: 'unknown' }),
    ],
    api: {
      getDateCache: async () => ({
        '2027-02-28': { isHoliday: true, isWorkingDay: true },
        '2027-03-01': { isHoliday: false, isWorkingDay: true },
      }),
    },
  });
  // Four texts for five events: the one whose `navId` belongs to no known calendar is not shown.
  // `originSubject` takes precedence over the title, and the event without either shows no time.
  expect(all('.vsg-event').map((box) => box.textContent)).toEqual([
    'Leave | From Harbour crew',
    '09:00Subject',
    '(No title)',
    'Update the app to see this event',
  ]);
  const corners = all('.vsg-date-cell').map((cell) => cell.textContent);
  // For 28 February both flags are set, and the holiday wins. 2 March has no entry in the cache
  // and gets no mark.
  expect(corners.slice(0, 3)).toEqual(['Holiday', '1Workday', '2']);
});

it('makes a draft of a selection for a host that renders a form, and saves it', async () => {
  const created: string[] = [];
  await renderViewer({
    api: {
      create: async (fields) => {
        created.push(`${fields.title} ${rangeText(fields)}`);
        return event(fields.title, '03-16', '03-17');
      },
    },
    view: {
      onSelectSlot: undefined,
      // The form passes only a title. `saveDraft` adds the times of the draft, calls `create`,
      // reloads and then discards the draft.
      createEventPopWndRender: ({ onSave }) => (
        <button type="button" onClick={() => onSave({ title: 'Trip' })}>
          Save
        </button>
      ),
    },
  });
  await page.getByRole('button', { name: 'New event' }).click();
  await expect.poll(() => boxesOf('draft')).toHaveLength(1);
  // A click outside the form discards the draft and does not start another one on 28 March.
  await mouse.click(monthCell(4, 0));
  await expect.poll(() => boxesOf('draft')).toHaveLength(0);

  await mouse.drag(monthCell(2, 2), monthCell(2, 3));
  await page.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => boxesOf('draft')).toHaveLength(0);
  // The days come from the drag over 16 and 17 March, the hours from `getNextHour`, as the test's
  // clock stands between 11:00 and 12:00.
  expect(created).toEqual(['Trip 03-16 12:00 to 03-17 13:00']);
});

it.each([
  ['light', tokens],
  ['dark', dark],
])('has no accessibility faults in any view, in the %s theme', async (_name, theme) => {
  await renderViewer({
    theme,
    events: () => createSampleEvents({ start: +at('03-09'), end: +at('03-11') }, 6),
  });
  for (const name of ['Month', 'Week', 'Schedule']) {
    await page.getByRole('button', { name, exact: true }).click();
    // Opening a card first includes its content in the check of each view.
    await page
      .getByRole('button', { name: /Crane inspection/ })
      .first()
      .click();
    expect(await findAccessibilityFaults()).toEqual([]);
  }
});
