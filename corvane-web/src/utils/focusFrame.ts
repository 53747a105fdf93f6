import { focusContainer } from 'corvane-component';

/** Gives the focus to the dialog or tab around an element, whose keys it then still gets. */
export function focusFrame(element: Element | null | undefined): HTMLElement | undefined {
  const frame = element?.closest<HTMLElement>('[role="dialog"], [role="tabpanel"]') ?? undefined;
  if (frame?.hasAttribute('tabindex')) frame.focus({ preventScroll: true });
  else focusContainer(frame);
  return frame;
}
