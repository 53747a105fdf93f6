import { getActivationStart } from './timeline.ts';

/** Tells whether the page is visible, each time that changes. */
export function watchPageVisiblityChange(
  callback: (isVisible: boolean) => void,
  once = false,
): void {
  document.addEventListener('visibilitychange', () => callback(!document.hidden), { once });
}

/** Calls back when the page is first hidden or is about to be left, whichever comes first. */
export function watchPageHideOnce(callback: () => void): void {
  const watching = new AbortController();
  const { signal } = watching;
  function finish(): void {
    watching.abort();
    callback();
  }
  document.addEventListener('visibilitychange', () => document.hidden && finish(), { signal });
  addEventListener('beforeunload', finish, { signal });
}

/** The page's first key press, press of a button or scrolling ends what it shows by itself. */
export function watchInputOnce(callback: () => void): () => void {
  const watching = new AbortController();
  function finish(): void {
    watching.abort();
    callback();
  }
  for (const type of ['keydown', 'pointerdown', 'wheel']) {
    const { signal } = watching;
    document.addEventListener(type, finish, { capture: true, passive: true, signal });
  }
  return () => watching.abort();
}

/** -1 before anyone requested it, 0 if the page has always been hidden. */
let firstHiddenTime = -1;

function initHiddenTime(): void {
  const { prerendering } = document as { prerendering?: boolean };
  firstHiddenTime = document.hidden && !prerendering ? 0 : Number.POSITIVE_INFINITY;
  const watching = new AbortController();
  const options = { capture: true, signal: watching.signal };
  function onVisibilityUpdate({ type, timeStamp }: Event): void {
    if (!document.hidden) return;
    firstHiddenTime = type === 'visibilitychange' ? timeStamp : 0;
    watching.abort();
  }
  addEventListener('visibilitychange', onVisibilityUpdate, options);
  addEventListener('prerenderingchange', onVisibilityUpdate, options);
}

/** When the page was first hidden; `Infinity` as long as it hasn't been. */
export function getVisibilityWatcher(): { readonly firstHiddenTime: number } {
  if (firstHiddenTime < 0) {
    initHiddenTime();
    // A page that comes back from the browser's cache starts anew.
    addEventListener('pageshow', ({ persisted }) => {
      if (persisted) setTimeout(initHiddenTime);
    });
  }
  return {
    get firstHiddenTime() {
      return firstHiddenTime;
    },
  };
}

/** A time on the page's clock, counted from when the page was shown. */
export const sinceActivation = (time: number): number => Math.max(time - getActivationStart(), 0);
