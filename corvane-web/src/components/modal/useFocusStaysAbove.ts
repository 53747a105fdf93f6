import { type FocusEvent, useRef } from 'react';

/**
 * Props for a dialog. The library moves the focus into a dialog when its opening animation ends,
 * even if another dialog has opened above it meanwhile. These props give that one the focus back.
 */
export function useFocusStaysAbove() {
  const takenFrom = useRef<HTMLElement>(null);
  return {
    wrapProps: {
      onFocus({ currentTarget, target, relatedTarget }: FocusEvent) {
        const isDialog = target === currentTarget.querySelector('[role="dialog"]');
        // A click on the dialog's own text takes the focus from one of its fields.
        const isAbove =
          relatedTarget instanceof HTMLElement &&
          relatedTarget.closest('[role="dialog"]') &&
          !target.contains(relatedTarget) &&
          target.compareDocumentPosition(relatedTarget) & Node.DOCUMENT_POSITION_FOLLOWING;
        if (isDialog) takenFrom.current = isAbove ? relatedTarget : null;
      },
    },
    afterOpenChange(isOpen: boolean) {
      if (isOpen) takenFrom.current?.focus({ preventScroll: true });
      takenFrom.current = null;
    },
  };
}
