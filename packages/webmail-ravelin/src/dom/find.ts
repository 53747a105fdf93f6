type Root = Document | DocumentFragment | Element;
type Test = string | ((node: HTMLElement) => boolean);

/**
 * The first element under `root` that matches, or all of them with `all`. Besides CSS, a selector
 * can begin with `>` for the root's own children and end in `:first` or `:last`.
 */
export function find(root: Root, selector: string, all: true | 1): HTMLElement[];
export function find(root: Root, selector: string, all?: false | 0): HTMLElement | null;
export function find(
  root: Root,
  selector: string,
  all?: boolean | 0 | 1,
): HTMLElement[] | HTMLElement | null {
  const [, plainSelector = '', position] = /^(.*?)(?::(first|last))?$/s.exec(selector) ?? [];
  const scopedSelector = plainSelector.replace(/(^|,)\s*>/g, '$1 :scope >');
  if (!all && position !== 'last') return root.querySelector<HTMLElement>(scopedSelector);
  const matches = [...root.querySelectorAll<HTMLElement>(scopedSelector)];
  const selected = position ? matches.slice(...(position === 'first' ? [0, 1] : [-1])) : matches;
  return all ? selected : (selected[0] ?? null);
}

/** The node itself or its nearest matching ancestor, not above `root`. */
export function findSelfOrParents(
  start: Node | null | undefined,
  selector: Test,
  root?: Node | null,
): HTMLElement | null {
  for (let node = start; node; node = node.parentNode) {
    if (passes(node, selector)) return node;
    if (node === root) break;
  }
  return null;
}

/** The nearest matching ancestor, or all of them, nearest first. */
export function findParents(node: Node, test: Test, all: true | 1): HTMLElement[];
export function findParents(node: Node, test: Test, all?: false | 0): HTMLElement | null;
export function findParents(
  node: Node,
  test: Test,
  all?: boolean | 0 | 1,
): HTMLElement[] | HTMLElement | null {
  const parents: HTMLElement[] = [];
  for (let parent = node.parentNode; parent; parent = parent.parentNode) {
    if (!passes(parent, test)) continue;
    if (!all) return parent;
    parents.push(parent);
  }
  return all ? parents : null;
}

type NodeTest = ((node: ChildNode) => boolean) | null | undefined;

/** The first child node that passes, or all of them. Without a test, every child passes. */
export function findChildren(parent: Node, test: NodeTest, all: true | 1): ChildNode[];
export function findChildren(parent: Node, test?: NodeTest, all?: false | 0): ChildNode | null;
export function findChildren(
  parent: Node,
  test?: NodeTest,
  all?: boolean | 0 | 1,
): ChildNode[] | ChildNode | null {
  const children = [...parent.childNodes];
  if (all) return test ? children.filter(test) : children;
  return (test ? children.find(test) : children[0]) ?? null;
}

export function findFirstChild(parent: Node | null | undefined, test?: NodeTest): ChildNode | null {
  return parent ? findChildren(parent, test) : null;
}

export function findLastChild(parent: Node | null | undefined, test?: NodeTest): ChildNode | null {
  return parent ? (findChildren(parent, test, true).at(-1) ?? null) : null;
}

/** The nearest preceding sibling that matches. */
export function findPrevAll(node: Node, selector: Test): HTMLElement | null {
  return findSibling(node, 'previousSibling', selector);
}

/** The nearest following sibling that matches. */
export function findNextAll(node: Node, selector: Test): HTMLElement | null {
  return findSibling(node, 'nextSibling', selector);
}

/** The following sibling elements before the first that matches. */
export function findNextUntil(node: Node, selector: Test): HTMLElement[] {
  const siblings: HTMLElement[] = [];
  for (let sibling = node.nextSibling; sibling; sibling = sibling.nextSibling) {
    if (!isElement(sibling)) continue;
    if (passes(sibling, selector)) break;
    siblings.push(sibling);
  }
  return siblings;
}

/** Whether the node is the container or lies in it. */
export function isInside(node: Node | null | undefined, container: Node): boolean {
  return container.contains(node ?? null);
}

export function isInput(node: Node | null | undefined): boolean {
  return !!node && passes(node, 'input, textarea');
}

/** Also true for elements of another document, which `instanceof` would miss. */
export function isElement(node: Node): node is HTMLElement {
  return node.nodeType === Node.ELEMENT_NODE;
}

function passes(node: Node, test: Test): node is HTMLElement {
  return isElement(node) && (typeof test === 'string' ? node.matches(test) : test(node));
}

function findSibling(
  node: Node,
  direction: 'previousSibling' | 'nextSibling',
  selector: Test,
): HTMLElement | null {
  for (let sibling = node[direction]; sibling; sibling = sibling[direction]) {
    if (passes(sibling, selector)) return sibling;
  }
  return null;
}
