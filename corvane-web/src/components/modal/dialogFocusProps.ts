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

/** For every dialog that renders `DialogFocus`, which returns the focus when it unmounts. */
export const dialogFocusProps = {
  destroyOnHidden: true,
  // The library would do so after the closing animation, whatever the user is in by then.
  focusable: { focusTriggerAfterClose: false },
  afterOpenChange(isOpen: boolean) {
    if (isOpen) leaveCloseButton();
  },
};
