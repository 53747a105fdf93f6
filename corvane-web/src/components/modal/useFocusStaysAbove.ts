import { type FocusEvent, useRef } from 'react';

/**
 * Props for a dialog. The library moves the focus into a dialog when its opening animation ends,
 * even if another dialog has opened above it meanwhile. These props give that one the focus back.
 */
export function useFocusStaysAbove() {
  const taken = useRef<{ by: Element; from: HTMLElement }>(null);
  return {
    wrapProps: {
      onFocus({ currentTarget, target, relatedTarget }: FocusEvent) {
        const isDialog = target === currentTarget.querySelector('[role="dialog"]');
        const isAbove =
          relatedTarget instanceof HTMLElement &&
          relatedTarget.closest('[role="dialog"]') &&
          target.compareDocumentPosition(relatedTarget) & Node.DOCUMENT_POSITION_FOLLOWING;
        if (isDialog) taken.current = isAbove ? { by: target, from: relatedTarget } : null;
      },
    },
    afterOpenChange(isOpen: boolean) {
      // The user may have gone on to another field meanwhile.
      if (isOpen && taken.current?.by.matches(':focus')) {
        taken.current.from.focus({ preventScroll: true });
      }
      taken.current = null;
    },
  };
}
