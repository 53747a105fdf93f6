/** Whether the element is the box or inside it. */
export function elementContain(box: Element | null | undefined, el: Element | null): boolean {
  for (let current = el; box && current; current = current.parentElement) {
    if (current === box) return true;
  }
  return false;
}

/** The element's place in the document. */
export function getOffset(el: HTMLElement): { left: number; top: number } {
  const { offsetLeft, offsetTop, offsetParent } = el;
  const outer =
    offsetParent instanceof HTMLElement && offsetParent !== document.body
      ? getOffset(offsetParent)
      : { left: 0, top: 0 };
  return { left: offsetLeft + outer.left, top: offsetTop + outer.top };
}

/** The element of a component's handle, which is the element itself or has it as `nativeElement`. */
export function findElement(handle: unknown): Element | undefined {
  if (handle instanceof Element) return handle;
  const element = (handle as { nativeElement?: unknown } | null | undefined)?.nativeElement;
  return element instanceof Element ? element : undefined;
}
