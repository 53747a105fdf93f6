/*
 * Scrolls a list inside the page and turns the longest task seen on the way into a figure.
 */
import type { Locator } from 'playwright-core';
import { atMost, type Figure } from '../support/figure.ts';

/** Scrolls a list until it shows `lastName`, and reports the long tasks on the way. */
export async function measureScrolling(
  scroller: Locator,
  content: string,
  lastName: string,
): Promise<Figure> {
  const durations = await scroller.evaluate(async (list, name) => {
    const measured: number[] = [];
    const observer = new PerformanceObserver((tasks) => {
      measured.push(...tasks.getEntries().map((task) => task.duration));
    });
    observer.observe({ type: 'longtask' });
    // Ends when the name is in the list's text, so lastName must really occur. At the bottom
    // scrollTop stays put, and the loop waits there for further entries.
    while (!list.textContent.includes(name)) {
      list.scrollTop += list.clientHeight;
      await new Promise(requestAnimationFrame);
    }
    observer.disconnect();
    return measured;
  }, lastName);
  // The 0 covers a run without long tasks, where Math.max would give -Infinity.
  const longest = Math.max(0, ...durations);
  return {
    figure: `Scrolling through ${content} a screen per frame, tasks above 50 ms`,
    value: longest ? `${durations.length}, the longest ${longest} ms` : 'none',
    aim: atMost(longest, 50, 'ms'),
  };
}
