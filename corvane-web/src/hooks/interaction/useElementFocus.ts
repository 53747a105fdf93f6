import { useState } from 'react';

/** Tracks, without re-rendering, whether the focus is inside an element or one of its frames. */
export function useElementFocus() {
  const [tracker] = useState(() => {
    let isFocused = false;
    const focus = () => {
      isFocused = true;
    };
    const blur = () => {
      isFocused = false;
    };

    return {
      isFocused: () => isFocused,
      /** Covers the frames that exist now. Returns a function that removes the listeners. */
      registerFocusListeners({ target }: { target?: Element | null }): () => void {
        const listeners = new AbortController();
        const options = { signal: listeners.signal };
        target?.addEventListener('focusin', focus, options);
        target?.addEventListener('focusout', blur, options);
        for (const frame of target?.querySelectorAll('iframe') ?? []) {
          // A frame of another origin has no document for us, and would throw.
          const view = frame.contentDocument?.defaultView;
          view?.addEventListener('focus', focus, options);
          view?.addEventListener('blur', blur, options);
        }
        return () => listeners.abort();
      },
    };
  });
  return tracker;
}
