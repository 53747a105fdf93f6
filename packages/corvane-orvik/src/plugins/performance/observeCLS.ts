import { createObserver } from './timeline.ts';

export interface CLSNotice {
  /** How many shifts the worst session had. */
  times: number;
  value: number;
}

interface LayoutShift extends PerformanceEntry {
  value: number;
  hadRecentInput: boolean;
}

const longestPauseMs = 1000;
const longestSessionMs = 5000;

/**
 * Tells how much the page's content moved by itself, each time that gets worse: the sum of the shifts
 * of the worst session. Returns a function that stops it.
 */
export function observeCLS(callback: (notice: CLSNotice) => void): () => void {
  let worst = 0;
  let value = 0;
  let session: LayoutShift[] = [];
  const observer = createObserver<LayoutShift>('layout-shift', (entry) => {
    if (entry.hadRecentInput) return;
    const [first] = session;
    const last = session.at(-1);
    const isSameSession =
      value !== 0 &&
      first &&
      last &&
      entry.startTime - last.startTime < longestPauseMs &&
      entry.startTime - first.startTime < longestSessionMs;
    session = isSameSession ? [...session, entry] : [entry];
    value = isSameSession ? value + entry.value : entry.value;
    if (value <= worst) return;
    worst = value;
    callback({ times: session.length, value });
  });
  if (!observer) return () => undefined;
  callback({ times: 0, value: 0 });
  return () => observer.disconnect();
}
