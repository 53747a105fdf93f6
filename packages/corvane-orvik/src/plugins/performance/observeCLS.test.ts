/*
 * Checks how `observeCLS` groups layout shifts into sessions, by handing it entries through a fake
 * `PerformanceObserver`. Each shift counts 1, so the sum of a session equals its number of shifts.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { observeCLS } from './observeCLS.ts';

/** What is reported of layout shifts at these times, each of the same size. */
function reportShifts(times: readonly number[], value = 1) {
  let deliver: ((list: { getEntries: () => object[] }) => void) | undefined;
  class Observer {
    static supportedEntryTypes = ['layout-shift'];
    constructor(callback: typeof deliver) {
      deliver = callback;
    }
    observe = vi.fn();
    disconnect = vi.fn();
  }
  vi.stubGlobal('PerformanceObserver', Observer);
  onTestFinished(() => void vi.unstubAllGlobals());
  const notices: unknown[] = [];
  observeCLS((notice) => notices.push(notice));
  const entries = times.map((startTime) => ({ startTime, value, hadRecentInput: false }));
  // Were this shift after input counted, the worst value would be at least 100.
  const moved = { startTime: 1, value: 100, hadRecentInput: true };
  deliver?.({ getEntries: () => [moved, ...entries] });
  return notices;
}

// A pause of exactly 1000 ms starts a new session, which leaves 1000 and 1500 together. In the
// last case 4500 still joins the session begun at 0, but 5200 is past its 5000 ms.
it.each([
  ['close together', [0, 800, 1700, 2600], 4],
  ['with a pause of a second', [0, 1000, 1500], 2],
  ['for longer than a session', [0, 900, 1800, 2700, 3600, 4500, 5200], 6],
])('adds up shifts %s', (_title, times, worst) => {
  const notices = reportShifts(times);
  expect(notices[0]).toEqual({ times: 0, value: 0 });
  expect(notices.at(-1)).toEqual({ times: worst, value: worst });
});
