/** The first element after the given one, in document order, that the predicate accepts. */
export function findFollowingElement(
  start: Element,
  accepts: (element: Element) => boolean,
): Element | undefined {
  const root = start.getRootNode();
  // Checked by shape, because the document of a frame is of another realm.
  if (!('createTreeWalker' in root)) return undefined;
  const walker = start.ownerDocument.createTreeWalker(root, NodeFilter.SHOW_ELEMENT);
  walker.currentNode = start;
  while (walker.nextNode()) {
    const element = walker.currentNode as Element;
    if (accepts(element)) return element;
  }
  return undefined;
}
