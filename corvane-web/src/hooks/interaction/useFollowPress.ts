import { useEffectEvent } from 'react';

/**
 * Returns the handler for `onPointerDown` of what has to stay under the pointer: hold it still until `onEnd`,
 * which is called after the click, or when a drag starts.
 */
export function useFollowPress(onEnd: () => void): () => void {
  const end = useEffectEvent(onEnd);
  return () => {
    const listeners = new AbortController();
    function release(event: PointerEvent | KeyboardEvent) {
      if ('buttons' in event && event.buttons > 0) return;
      listeners.abort();
      // The click follows at once.
      setTimeout(end);
    }
    // The browser cancels the pointer once it drags something. A release over a frame isn't heard here, but the
    // next move or key is.
    for (const type of ['pointerup', 'pointercancel', 'pointermove', 'keydown'] as const) {
      window.addEventListener(type, release, { capture: true, signal: listeners.signal });
    }
  };
}
