/** Every node that a range touches, the elements around its two ends included. */
export function getIntersectingNodes(range: Range): Set<Node> {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const nodes = new Set<Node>();
  for (const container of [startContainer, endContainer]) {
    let node: Node | null = container;
    while (node && !nodes.has(node)) {
      nodes.add(node);
      node = node.parentNode;
    }
  }

  const end = endContainer.childNodes[endOffset] ?? nodeAfter(endContainer);
  let node = startContainer.childNodes[startOffset] ?? nodeAfter(startContainer);
  while (node && node !== end) {
    nodes.add(node);
    node = node.firstChild ?? nodeAfter(node);
  }
  return nodes;
}

/** The next node in document order that is not inside the given one. */
function nodeAfter(node: Node): Node | null {
  let last: Node | null = node;
  while (last && !last.nextSibling) last = last.parentNode;
  return last?.nextSibling ?? null;
}
