/** The element's place in the page of its own document. */
export function getXY(
  element: Element | null | undefined,
): { left: number; top: number } | undefined {
  const view = element?.ownerDocument.defaultView;
  if (!element || !view) return undefined;
  const { left, top } = element.getBoundingClientRect();
  return { left: left + view.scrollX, top: top + view.scrollY };
}

/** Where the first node is, seen from the second: a bit set of `Node.compareDocumentPosition`. */
export function getPositionRelation(first: Node, second: Node): number {
  return second.compareDocumentPosition(first);
}

export function inDoc(node: Node | null | undefined, root: Node): boolean {
  return !!node && root.contains(node);
}

export function getDocScrollWidth(document: Document | null | undefined): number | undefined {
  if (!document?.body || !document.documentElement) return undefined;
  return Math.max(document.documentElement.scrollWidth, document.body.scrollWidth);
}
