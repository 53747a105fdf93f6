import { isElement } from '../../dom/domUtils.ts';
import { withoutFillChar } from '../dom/domHelper.ts';
import { type Boundary, getIndex, getParent, isText } from './boundary.ts';
import { isRemovedMark, isUnwrappedMark } from './editingMarks.ts';

// An address counts nodes as a parser would create them from the body's HTML: adjacent texts are
// one, a text without characters doesn't exist, and neither do the editor's own marks.

/** The children up to `end`. Returns whether the end was among them. */
function visitChildren(parent: Node, end: Node | null, visit: (node: Node) => void): boolean {
  for (let child = parent.firstChild; child; child = child.nextSibling) {
    if (child === end) return true;
    if (isUnwrappedMark(child)) {
      if (visitChildren(child, end, visit)) return true;
    } else if (!isRemovedMark(child)) {
      visit(child);
    }
  }
  return false;
}

function getUnmarkedParent(node: Node): Node {
  let parent = getParent(node);
  while (isUnwrappedMark(parent)) parent = getParent(parent);
  return parent;
}

/** Child indexes from the body down, and then the offset. */
export function toAddress(place: Boundary, body: Node, ignoreFill: boolean): number[] {
  const getTextLength = (text: string) => (ignoreFill ? withoutFillChar(text) : text).length;

  function countNodesBefore(parent: Node, end: Node | null) {
    let count = 0;
    /** The length of the text that ends here, which a following text would continue. */
    let openLength = 0;
    visitChildren(parent, end, (node) => {
      const length = isText(node) ? getTextLength(node.data) : undefined;
      if (length === 0) return;
      if (length === undefined || openLength === 0) count += 1;
      openLength = length === undefined ? 0 : openLength + length;
    });
    return { count, openLength };
  }

  const { container, offset } = place;
  const isInText = isText(container);
  let next = isInText ? container : (container.childNodes[offset] ?? null);
  let parent = isInText ? getParent(container) : container;
  while (isUnwrappedMark(parent)) {
    next ??= parent.nextSibling;
    parent = getParent(parent);
  }
  const { count, openLength } = countNodesBefore(parent, next);
  const lengthBefore = isInText ? getTextLength(container.data.slice(0, offset)) : 0;
  const continuesText = openLength > 0;
  const startsText = next !== null && isText(next) && getTextLength(next.data) > 0;

  // From the inside out.
  const address =
    continuesText || startsText
      ? [openLength + lengthBefore, continuesText ? count - 1 : count]
      : [count];
  for (let node = parent; node !== body; node = getUnmarkedParent(node)) {
    address.push(countNodesBefore(getUnmarkedParent(node), node).count);
  }
  return address.reverse();
}

/** The place with this address, or the nearest that exists. */
export function fromAddress(address: readonly number[], body: Node): Boundary {
  const offset = address.at(-1) ?? 0;
  let node = body;
  for (const index of address.slice(0, -1)) {
    const child = findChild(node, index);
    if (!child) return { container: node, offset: node.childNodes.length };
    node = child;
  }
  if (!isText(node)) {
    const child = findChild(node, offset);
    return { container: node, offset: child ? getIndex(child) : node.childNodes.length };
  }
  let text: Text = node;
  let rest = offset;
  while (rest > text.length && text.nextSibling && isText(text.nextSibling)) {
    rest -= text.length;
    text = text.nextSibling;
  }
  return { container: text, offset: Math.min(rest, text.length) };
}

function findChild(parent: Node, index: number): Node | undefined {
  if (!isElement(parent)) return undefined;
  let count = -1;
  let isInText = false;
  for (const child of parent.childNodes) {
    if (isText(child) && child.length === 0) continue;
    if (!isText(child) || !isInText) count += 1;
    isInText = isText(child);
    if (count === index) return child;
  }
  return undefined;
}
