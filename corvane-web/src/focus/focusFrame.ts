import { focusContainer } from 'corvane-component';

/** The dialog or tab around an element. */
export const findFrame = (element: Element | null | undefined) =>
  element?.closest<HTMLElement>('[role="dialog"], [role="tabpanel"]') ?? undefined;

/**
 * Brings a mail or event to the front that is open already. Its button has left the focus in the text of a small
 * window, but the user goes on here.
 */
export function returnToPage(page: { focus: () => void }): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement) activeElement.blur();
  page.focus();
}

/** Gives the focus to the dialog or tab around an element, whose keys it then still gets. */
export function focusFrame(element: Element | null | undefined): HTMLElement | undefined {
  const frame = findFrame(element);
  if (frame?.hasAttribute('tabindex')) frame.focus({ preventScroll: true });
  else focusContainer(frame);
  return frame;
}
