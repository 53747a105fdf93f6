import { focusContainer } from 'corvane-component';

/** The dialog or tab around an element. */
export const findFrame = (element: Element | null | undefined) =>
  element?.closest<HTMLElement>('[role="dialog"], [role="tabpanel"]') ?? undefined;

/** Gives the focus to the dialog or tab around an element, whose keys it then still gets. */
export function focusFrame(element: Element | null | undefined): HTMLElement | undefined {
  const frame = findFrame(element);
  if (frame?.hasAttribute('tabindex')) frame.focus({ preventScroll: true });
  else focusContainer(frame);
  return frame;
}
