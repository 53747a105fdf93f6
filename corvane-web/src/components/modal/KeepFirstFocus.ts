import { useLayoutEffect } from 'react';

const maxAttempts = 10;

/**
 * Stands before the content of a dialog, and gives the focus back to the field that takes it while
 * the content mounts. A dialog below holds the focus until the new one is complete.
 */
export function KeepFirstFocus() {
  useLayoutEffect(() => {
    let frame = 0;
    function keepFocus({ target }: FocusEvent) {
      if (!(target instanceof HTMLElement)) return;
      let attempts = 0;
      const focus = () => {
        if (document.activeElement !== target) target.focus({ preventScroll: true });
        attempts++;
        const isLost = document.activeElement !== target && target.isConnected;
        if (isLost && attempts < maxAttempts) frame = requestAnimationFrame(focus);
      };
      frame = requestAnimationFrame(focus);
    }
    const options = { capture: true, once: true };
    document.addEventListener('focusin', keepFocus, options);
    // The content mounts in the same task.
    queueMicrotask(() => document.removeEventListener('focusin', keepFocus, options));
    return () => cancelAnimationFrame(frame);
  }, []);
  return null;
}
