/**
 * Moves the focus to an element that only holds other controls. Only now can it have the focus:
 * otherwise each click beside a control would move it there.
 */
export function focusContainer(element: HTMLElement | null | undefined): void {
  if (!element) return;
  element.tabIndex = -1;
  element.addEventListener('blur', () => element.removeAttribute('tabindex'), { once: true });
  element.focus({ preventScroll: true, focusVisible: false });
}
