import { type RefObject, useEffect, useEffectEvent } from 'react';
import { findFrame } from './focusFrame.ts';

/**
 * Calls `onFocus` when the tab or window around an element gets the focus itself. It does when the user
 * returns to it and none of its fields has had the focus, since they weren't there yet.
 */
export function useFrameFocus(ref: RefObject<HTMLElement | null>, onFocus: () => void): void {
  const handle = useEffectEvent(onFocus);
  useEffect(() => {
    const frame = findFrame(ref.current);
    const onFocusIn = ({ target }: FocusEvent) => {
      if (target === frame) handle();
    };
    frame?.addEventListener('focusin', onFocusIn);
    return () => frame?.removeEventListener('focusin', onFocusIn);
  }, [ref]);
}
