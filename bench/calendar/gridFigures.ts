/*
 * Times the calendar viewer in Chromium: first renders, steps from week to week, and pointer moves
 * while selecting or dragging. A bundled script puts `mountCalendar`, `stepCalendar` and
 * `moveTimes` on the page, and the code here drives them with real mouse input. `open` has to
 * mount a scene before a step or a gesture can work. Gestures on one page share `moveTimes`, which
 * `timeMoves` empties at its end. First renders and step series get fresh pages, while the two
 * gestures of a view share one.
 */
import { chromium, type Page } from 'playwright-core';
import { findChromium } from '../../src/main/host/browser/findChromium.ts';
import { bundlePage } from '../support/bundlePage.ts';
import { duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';

interface Scene {
  viewMode: 'month' | 'week';
  /**
   * Events for one day: 58 make 406 in a week and 2,030 in the 35 days of the month view, and 12
   * make 84 in a week.
   */
  perDay: number;
  isMovable: boolean;
}

declare global {
  /** These resolve to the time until the events are painted. */
  var mountCalendar: (scene: Scene) => Promise<number>;
  // Clicks the toolbar's "Next" button, so `mountCalendar` must have run in the page before.
  var stepCalendar: () => Promise<number>;
  // One entry for each mouse move with a button held: the time of its handling plus that of the
  // next frame. The idle gap between the two is left out.
  var moveTimes: number[];
}

/**
 * `timeUntilNewEvents` takes the first event id in the document as the sign of new content. On
 * mounting there is none before, so the first one to appear counts; on a step it must differ from
 * the old one. If the new range had no events, the promise would stay pending. The sample events
 * therefore run from 28 February to 1 July 2027, well around the shown date of 10 March.
 */
const entrySource = `
  import { CorVaneButton, KitThemeProvider } from 'corvane-component';
  import { tokens } from 'corvane-design-tokens';
  import { createRoot } from 'react-dom/client';
  import * as kit from 'vespora-viewer';
  import { createSampleEvents, mockInjectApiFactory } from 'vespora-viewer/sample';

  function createHost({ perDay, isMovable }) {
    const range = { start: +new Date(2027, 1, 28), end: +new Date(2027, 6, 1) };
    const flags = { draggable: isMovable, resizeable: isMovable, interaction: isMovable };
    const events = createSampleEvents(range, perDay).map((event) => ({ ...event, ...flags }));
    const list = async ({ start, end }) =>
      events.filter((event) => +event.start >= start && +event.start <= end);
    return { ...mockInjectApiFactory(), events: { list } };
  }
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  // In the application, the calendar opens in a page where React and the theme already run.
  root.render(<KitThemeProvider tokens={tokens}><CorVaneButton>Mail</CorVaneButton></KitThemeProvider>);

  const shownId = () => document.querySelector('[data-event-id]')?.dataset.eventId;
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  async function timeUntilNewEvents(action) {
    const before = shownId();
    await painted();
    const start = performance.now();
    action();
    await new Promise((resolve) => {
      const observer = new MutationObserver(() => {
        if (!shownId() || shownId() === before) return;
        observer.disconnect();
        resolve();
      });
      observer.observe(document.body, { subtree: true, childList: true, attributes: true });
    });
    await painted();
    return performance.now() - start;
  }

  globalThis.mountCalendar = (scene, injectApi = createHost(scene)) => timeUntilNewEvents(() => root.render(
    <KitThemeProvider tokens={tokens}>
      <kit.CalendarViewerRoot injectApi={injectApi} language="en" viewMode={scene.viewMode}
        defaultDate={new Date(2027, 2, 10)} style={{ display: 'flex', height: '100vh' }}>
        <kit.MiniCalendarNav width={220} />
        <div style={{ display: 'flex', flex: 1, flexDirection: 'column' }}>
          <kit.CalendarToolbar />
          <kit.CalendarMainView onSelectSlot={() => {}} />
        </div>
      </kit.CalendarViewerRoot>
    </KitThemeProvider>,
  ));
  globalThis.stepCalendar = () => timeUntilNewEvents(() => document.querySelector('[title="Next"]').click());

  // Chromium delivers a move at the start of a frame; React's update may be painted in the next.
  globalThis.moveTimes = [];
  addEventListener('mousemove', ({ buttons }) => {
    if (!buttons) return;
    const start = performance.now();
    setTimeout(() => {
      const handled = performance.now() - start;
      requestAnimationFrame(() => {
        const frameStart = performance.now();
        setTimeout(() => moveTimes.push(handled + performance.now() - frameStart));
      });
    });
  }, true);
`;

/** The 95th percentile of the moves of one gesture, which must show `feedback`. */
async function timeMoves(page: Page, from: { x: number; y: number }, feedback: string) {
  // This move comes before the button is pressed, so the page's listener ignores it and the
  // samples begin with the loop.
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  for (let move = 0; move < 60; move++) {
    // The remainders scatter the pointer over x from 320 to 1219 and y from 220 to 699, inside the
    // viewport of 1280 by 800. Move 0 goes to (320, 220), move 1 to (457, 281) and move 7 to (379,
    // 647).
    await page.mouse.move(320 + ((move * 137) % 900), 220 + ((move * 61) % 480));
    // Waits for the sample of this move before sending the next. Otherwise Chromium could merge
    // several moves into one event, and there would be fewer samples than moves. The count is
    // right only if `moveTimes` was empty at the start.
    await page.waitForFunction((count) => moveTimes.length > count, move);
  }
  // Looked for while the button is still down, as releasing it ends the gesture. If the feedback
  // is missing, this throws after a second instead of reporting times of moves that did nothing.
  await page.locator(feedback).first().waitFor({ state: 'attached', timeout: 1000 });
  await page.mouse.up();
  // `splice(0)` also empties the page's list, which the next gesture on this page relies on.
  const times = await page.evaluate(() => moveTimes.splice(0).sort((a, b) => a - b));
  // With 60 samples this is index 57, the third largest. An empty list gives NaN.
  return times[Math.floor(times.length * 0.95)] ?? Number.NaN;
}

/**
 * The point lies 10 pixels below the top of the element and, without `fromRight`, in the middle of
 * its width. For a box at x 100 that is 120 wide, x is 160; with a `fromRight` of 3 it is 217.
 */
async function pointIn(page: Page, selector: string, index: number, fromRight?: number) {
  const box = await page.locator(selector).nth(index).boundingBox();
  if (!box) throw new Error(`${selector} is not shown.`);
  return { x: box.x + box.width - (fromRight ?? box.width / 2), y: box.y + 10 };
}

/** A production build of the calendar viewer with 2,030 events in the month. */
export async function measureGrid(): Promise<Figure[]> {
  const script = await bundlePage(entrySource);
  await using browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  async function open(viewMode: Scene['viewMode'], { perDay = 58, isMovable = false } = {}) {
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    // No server is needed: the route answers whatever the page requests with an empty document.
    await page.route('**', (route) =>
      route.fulfill({ body: '<!doctype html>', contentType: 'text/html' }),
    );
    await page.goto('https://mail.localhost/');
    await page.addScriptTag({ content: script });
    // The button shows that React and the theme have rendered, so their start is not part of the
    // measured mount.
    await page.getByRole('button').waitFor();
    const ms = await page.evaluate((scene) => mountCalendar(scene), {
      viewMode,
      perDay,
      isMovable,
    });
    return { page, ms };
  }

  const firstRenders: number[] = [];
  for (let round = 0; round < 5; round++) {
    // A new page for each round, because a second mount in the same page would no longer be a
    // first render.
    const { page, ms } = await open('month');
    firstRenders.push(ms);
    await page.close();
  }

  const { page: month } = await open('month', { isMovable: true });
  const selectDays = await timeMoves(
    month,
    await pointIn(month, '.vsg-day-bg', 9),
    '.selected-bar',
  );
  const dragDays = await timeMoves(month, await pointIn(month, '.vsg-event', 4), '[inert]');
  await month.close();

  async function timeSteps(perDay: number) {
    const { page } = await open('week', { perDay });
    const steps: number[] = [];
    // Eleven steps from the week of 10 March end in late May, still inside the range that has
    // sample events.
    for (let round = 0; round < 11; round++) steps.push(await page.evaluate(() => stepCalendar()));
    await page.close();
    return median(steps);
  }

  const { page: week } = await open('week', { isMovable: true });
  // Three pixels from the right edge of the third day column, to press beside the events rather
  // than on one. The height is fixed at 400, since the column's own top is not of interest here.
  const freeStrip = { x: (await pointIn(week, '.vsg-day-column', 2, 3)).x, y: 400 };
  const selectTimes = await timeMoves(week, freeStrip, '.vsg-slot-selection');
  const dragTimes = await timeMoves(week, await pointIn(week, '.vsg-event', 0), '[inert]');

  return [
    duration('First render of a month of 2,030 events', median(firstRenders), 200),
    duration('Stepping a week of 84 events', await timeSteps(12), 50),
    duration('Stepping a week of 406 events', await timeSteps(58), 50),
    duration('A move while selecting days, 95th percentile', selectDays, 16),
    duration('A move while dragging in the month, 95th percentile', dragDays, 16),
    duration('A move while selecting times, 95th percentile', selectTimes, 16),
    duration('A move while dragging in the week, 95th percentile', dragTimes, 16),
  ];
}
