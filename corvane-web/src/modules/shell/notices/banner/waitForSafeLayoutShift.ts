import { headerHeight } from '../../header/HeaderParts.tsx';

/** Someone who hasn't moved the pointer for so long works by keyboard. */
const pointerRestMs = 5000;

const textFields = 'input, textarea, [contenteditable="true"]';

/**
 * Resolves once the user turns to the header or to another window: what lies below the header can
 * then move without slipping from under the pointer, or away from where the user reads. For someone
 * who works by keyboard, a key outside of text does, since it changes the page anyway.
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
    let lastPointerMove = Number.NEGATIVE_INFINITY;
    function onPointerMove({ clientY }: PointerEvent) {
      lastPointerMove = performance.now();
      if (clientY < headerHeight) finish();
    }
    function onKeyDown({ target }: KeyboardEvent) {
      const isTyping = target instanceof Element && target.closest(textFields);
      if (!isTyping && performance.now() - lastPointerMove > pointerRestMs) finish();
    }
    window.addEventListener('blur', checkFocus, options);
    window.addEventListener('pointermove', onPointerMove, { ...options, capture: true });
    window.addEventListener('keydown', onKeyDown, options);
    document.documentElement.addEventListener('mouseleave', finish, options);
    checkFocus();
  });
}
