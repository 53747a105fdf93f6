import { useCallback, useEffect, useRef } from 'react';

/** How long a soft keyboard may take to open, in milliseconds. */
export const MAX_VIEWPORT_WAIT_TIME = 1000;
/** Where the page doesn't hear of the keyboard, in milliseconds. */
export const FOCUS_SCROLL_DELAY = 300;

interface Pending {
  callback: () => void;
  waitTimer: ReturnType<typeof setTimeout>;
}

/** Returns a function that runs a scroll once the soft keyboard has opened after a tap. */
export function useClickToScroll(): (callback: () => void) => void {
  const pending = useRef<Pending>(undefined);
  const take = useCallback(() => {
    const taken = pending.current;
    clearTimeout(taken?.waitTimer);
    pending.current = undefined;
    return taken;
  }, []);
  useEffect(() => {
    const { visualViewport } = window;
    const scroll = () => take()?.callback();
    visualViewport?.addEventListener('resize', scroll);
    return () => {
      visualViewport?.removeEventListener('resize', scroll);
      take();
    };
  }, [take]);
  return useCallback(
    (callback) => {
      take();
      if (!window.visualViewport) {
        setTimeout(callback, FOCUS_SCROLL_DELAY);
        return;
      }
      pending.current = { callback, waitTimer: setTimeout(take, MAX_VIEWPORT_WAIT_TIME) };
    },
    [take],
  );
}
