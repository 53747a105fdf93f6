/*
 * Joins two streams: long tasks from a performance observer, and the path of the latest
 * interaction, which is kept in `latest`. Each task is logged in an idle callback, so that logging
 * doesn't add to the blocking. Observation stops while the page is hidden.
 */
import type { Core } from '../../core/Core.ts';
import { reqIdleCallback } from '../../core/reqIdleCallback.ts';
import { genXpath } from './genXpath.ts';
import { watchPageVisiblityChange } from './pageVisibility.ts';
import { createObserver } from './timeline.ts';

export interface LongTaskConfig {
  /** Names what the user last used, from the path of the event. */
  getPath?: (path: readonly EventTarget[]) => string | undefined;
}

const interactions = ['pointerdown', 'touchstart', 'mousedown', 'keydown', 'mouseover'];
const resumeMs = 100;

/** Logs each task that blocked the page, with what the user had last used. */
export function ORVIKPluginLongTask(
  tracker: Core,
  { getPath = genXpath }: LongTaskConfig = {},
): void {
  // Undefined until the first interaction, and tasks are then logged without an `xpath`.
  let latest: readonly EventTarget[] | undefined;
  const observer = createObserver(
    'longtask',
    ({ startTime, duration }) =>
      reqIdleCallback(() => {
        const xpath = latest && getPath(latest);
        tracker.log('longtask', { startTime, duration, xpath });
      }),
    { buffered: false },
  );
  if (!observer) return;
  for (const type of interactions) {
    const remember = (event: Event) => {
      // The path has to be taken now, as it is empty once the event has been dispatched.
      latest = event.composedPath();
    };
    document.addEventListener(type, remember, { capture: true, passive: true });
  }
  let timer: ReturnType<typeof setTimeout> | undefined;
  watchPageVisiblityChange((isVisible) => {
    // A page hidden again within 100 ms must not resume observing.
    clearTimeout(timer);
    if (isVisible) timer = setTimeout(() => observer.observe({ type: 'longtask' }), resumeMs);
    else observer.disconnect();
  });
}
