import { isElement } from '../../dom/domUtils.ts';
import { isBody, isNoteBookmarkNode, isText } from './nodeTests.ts';

type MaybeNode = Node | null | undefined;
type ElementTest = (element: HTMLElement) => unknown;
type NodeTest = (node: Node) => unknown;

/** The nearest ancestor that passes, not above the editor's body. Without a test, the parent. */
export function findParent(
  node: MaybeNode,
  test?: ElementTest | null,
  includeSelf?: boolean | 0 | 1,
): HTMLElement | null {
  if (!node || isBody(node)) return null;
  let candidate = includeSelf && isElement(node) ? node : node.parentNode;
  while (candidate && isElement(candidate)) {
    if (!test || test(candidate)) return candidate;
    if (isBody(candidate)) return null;
    candidate = candidate.parentNode;
  }
  return null;
}

/** The ancestors that pass, up to the editor's body: the outermost first, or the closest. */
export function findParents(
  node: MaybeNode,
  includeSelf?: boolean | 0 | 1,
  test?: ElementTest | null,
  closestFirst?: boolean | 0 | 1,
): HTMLElement[] {
  const parents: HTMLElement[] = [];
  let candidate = includeSelf && node && isElement(node) ? node : node?.parentNode;
  while (candidate && isElement(candidate)) {
    if (!test || test(candidate)) parents.push(candidate);
    if (isBody(candidate)) break;
    candidate = candidate.parentNode;
  }
  return closestFirst ? parents : parents.reverse();
}

export function findParentByTagName(
  node: MaybeNode,
  tagNames: string | readonly string[],
  includeSelf?: boolean | 0 | 1,
): HTMLElement | null {
  const names = [tagNames].flat().map((name) => name.toUpperCase());
  return findParent(node, ({ tagName }) => names.includes(tagName.toUpperCase()), includeSelf);
}

export function getCommonAncestor(a: Node, b: Node): Node | null {
  for (let node: Node | null = a; node; node = node.parentNode) {
    if (node.contains(b)) return node;
  }
  return null;
}

/** The deepest first descendant. Bookmarks don't count. */
export function findFirstDeepChild(element: Node): Node | undefined {
  return findDeepChild(element, 'firstChild', 'nextSibling');
}

/** The deepest last descendant. Bookmarks don't count. */
export function findLastDeepChild(element: Node): Node | undefined {
  return findDeepChild(element, 'lastChild', 'previousSibling');
}

function findDeepChild(
  element: Node,
  outermost: 'firstChild' | 'lastChild',
  next: 'nextSibling' | 'previousSibling',
): Node | undefined {
  let deepest: Node | undefined;
  for (let child = element[outermost]; child; ) {
    if (isNoteBookmarkNode(child)) deepest = child;
    child = child === deepest ? child[outermost] : child[next];
  }
  return deepest;
}

/**
 * The nodes that pass a test, or whose tag is among the names (in lower case, an array or separated
 * by blanks): all of them with `all`, if there are several, or else the first.
 */
export function filterNodeList(
  nodes: Iterable<Node>,
  filter: NodeTest | string | readonly string[],
  all?: boolean | 0 | 1,
): Node | Node[] | null {
  const names = typeof filter === 'string' ? filter.split(' ') : filter;
  const test: NodeTest =
    typeof names === 'function'
      ? names
      : (node) => isElement(node) && names.includes(node.tagName.toLowerCase());
  const accepted = [...nodes].filter(test);
  return all && accepted.length > 1 ? accepted : (accepted[0] ?? null);
}

export function getChildCount(element: Node, test: NodeTest = () => true): number {
  return [...element.childNodes].filter(test).length;
}

/** The number of siblings before the node. With `ignoreText`, adjacent texts count as one. */
export function getNodeIndex(node: Node, ignoreText?: boolean | 0 | 1): number {
  let index = 0;
  let sibling = node.previousSibling;
  while (sibling) {
    if (!ignoreText || !isText(sibling) || !isText(sibling.nextSibling)) index += 1;
    sibling = sibling.previousSibling;
  }
  return index;
}

/**
 * The next node in document order that passes `test`. With `startFromChild`, the node's own children
 * come first. `canLeave` tells for an element whether the search may go on behind it.
 */
export function getNextDomNode(
  node: Node,
  startFromChild?: boolean | 0 | 1,
  test?: NodeTest | null,
  canLeave?: NodeTest | null,
): Node | null {
  let next = (startFromChild && node.firstChild) || findBehind(node, canLeave);
  while (next && test && !test(next)) next = next.firstChild ?? findBehind(next, canLeave);
  return next;
}

function findBehind(start: Node, canLeave?: NodeTest | null): Node | null {
  let node: Node | null = start;
  while (node && !node.nextSibling) {
    node = node.parentNode;
    if (node && canLeave && !canLeave(node)) return null;
  }
  return node?.nextSibling ?? null;
}
