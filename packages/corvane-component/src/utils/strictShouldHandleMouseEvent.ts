type MouseEventLike = Pick<MouseEvent, 'type' | 'detail' | 'shiftKey' | 'defaultPrevented'> & {
  target: EventTarget | null;
  currentTarget: EventTarget | null;
};

/** The dialog or tooltip that an element is shown in, or else the body. */
export function getClosestVisualContainer(element: Element): Element {
  return (
    element.closest('[role="dialog"]') ??
    element.closest('[role="tooltip"]') ??
    element.ownerDocument.body
  );
}

const checkDefaultPrevented = (event: MouseEventLike) => !event.defaultPrevented;

/** Fails for the click that ends a text selection inside the handler's element. */
function checkSelection(event: MouseEventLike, handler: Element): boolean {
  // A double click and a Shift-click select text as a side effect, and Enter clicks without a mouse.
  const isByKey = event.type === 'click' && event.detail === 0;
  if (event.type === 'dblclick' || event.shiftKey || isByKey) return true;
  const selection = handler.ownerDocument.getSelection();
  return !selection?.toString() || !handler.contains(selection.focusNode);
}

const checkVisualContainer = (target: Element, handler: Element) =>
  getClosestVisualContainer(target) === getClosestVisualContainer(handler);

const checkWithinInteractableElement = (target: Element, handler: Element) =>
  target.closest('button, [role="button"], [role="menuitem"]')?.contains(handler) ?? true;

/** Whether a row or card should run its own action, or the event belongs to something inside it. */
export function strictShouldHandleMouseEvent(event: MouseEventLike): boolean {
  const { target, currentTarget } = event;
  if (!(target instanceof Element && currentTarget instanceof Element)) return true;
  return (
    checkDefaultPrevented(event) &&
    checkSelection(event, currentTarget) &&
    checkVisualContainer(target, currentTarget) &&
    checkWithinInteractableElement(target, currentTarget)
  );
}
