import { isElement } from '../../dom/domUtils.ts';

/** A place in a document, as a native range has two of. */
export interface Boundary {
  container: Node;
  offset: number;
}

export function isText(node: Node): node is Text {
  return node.nodeType === Node.TEXT_NODE;
}

/** The number of characters or of child nodes. */
export function getLength(node: Node): number {
  return isText(node) ? node.length : node.childNodes.length;
}

export function getIndex(node: Node): number {
  let index = 0;
  for (let { previousSibling } = node; previousSibling; index += 1) {
    previousSibling = previousSibling.previousSibling;
  }
  return index;
}

export function isAtEnd({ container, offset }: Boundary): boolean {
  return offset >= getLength(container);
}

/** Whether `a` comes after `b`. Places in different trees count as such. */
export function isAfter(a: Boundary, b: Boundary): boolean {
  if (a.container === b.container) return a.offset > b.offset;
  if (a.container.getRootNode() !== b.container.getRootNode()) return true;
  const range = (a.container.ownerDocument ?? (a.container as Document)).createRange();
  // The content may have become shorter since.
  range.setStart(a.container, Math.min(a.offset, getLength(a.container)));
  return range.comparePoint(b.container, Math.min(b.offset, getLength(b.container))) < 0;
}

/** The parent of a node that is in a tree. */
export function getParent(node: Node): Node {
  if (!node.parentNode) throw new Error('The node has no parent.');
  return node.parentNode;
}

export function before(node: Node): Boundary {
  return { container: getParent(node), offset: getIndex(node) };
}

export function after(node: Node): Boundary {
  return { container: getParent(node), offset: getIndex(node) + 1 };
}

/** The child after a place between two children. */
export function getChildAt({ container, offset }: Boundary): Node | undefined {
  return isElement(container) ? container.childNodes[offset] : undefined;
}

export function getChildBefore({ container, offset }: Boundary): Node | undefined {
  return isElement(container) ? container.childNodes[offset - 1] : undefined;
}
