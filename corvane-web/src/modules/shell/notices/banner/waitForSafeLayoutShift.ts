import { headerHeight } from '../../header/HeaderParts.tsx';

/**
 * Resolves once the user turns to the header or to another window: what lies below the header can
 * then move without slipping from under the pointer, or away from where the user reads.
 */
export function waitForSafeLayoutShift(signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const listening = new AbortController();
    const options = { signal: AbortSignal.any([signal, listening.signal]), passive: true };
    function finish() {
      listening.abort();
      resolve();
    }
    // The window also loses the focus to its own frames, such as a mail's body.
    function checkFocus() {
      if (!document.hasFocus()) finish();
    }
    function onPointerMove({ clientY }: PointerEvent) {
      if (clientY < headerHeight) finish();
    }
    window.addEventListener('blur', checkFocus, options);
    window.addEventListener('pointermove', onPointerMove, { ...options, capture: true });
    document.documentElement.addEventListener('mouseleave', finish, options);
    checkFocus();
  });
}
