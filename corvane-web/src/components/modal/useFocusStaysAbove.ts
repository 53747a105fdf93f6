import { type FocusEvent, useRef } from 'react';

const controls = ['button', 'input', 'select', 'textarea', '[tabindex="0"]']
  .map((selector) => `.ant-modal-body ${selector}:not(:disabled, [tabindex="-1"])`)
  .join();

/** The library starts on the close button, where a user would first have to leave it. */
function leaveCloseButton(): void {
  const { activeElement } = document;
  if (!activeElement?.matches('.ant-modal-close')) return;
  const first = [
    ...(activeElement.closest('[role="dialog"]')?.querySelectorAll<HTMLElement>(controls) ?? []),
  ].find(
    (control) =>
      control.checkVisibility({ visibilityProperty: true }) &&
      !(control instanceof HTMLInputElement && control.type === 'radio' && !control.checked),
  );
  first?.focus({ preventScroll: true });
}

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
      if (isOpen) leaveCloseButton();
    },
  };
}
