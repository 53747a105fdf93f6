import { bodySpecialClassNames } from 'corvane-core-sdk';
import type { EditorProofreadingBlockKind } from '../engine/types.ts';

/** What shows a paragraph in the page. */
export type DomOwner =
  | { readonly type: 'element'; readonly element: HTMLElement }
  | {
      /** Directly under the root, or beside the paragraphs that another element holds. */
      readonly type: 'rootInlineRun' | 'nestedInlineRun';
      readonly parent: HTMLElement;
      /** All neighbouring inline nodes of the parent, without comments. */
      readonly nodes: readonly Node[];
    };

/** Elements that hold a paragraph, unless another of them is inside. */
const blockTagNames = [
  ...['div', 'p', 'li', 'td', 'th', 'blockquote', 'pre', 'address', 'center', 'dt', 'dd'],
  ...['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'section', 'article', 'header', 'footer', 'caption'],
];
const blockSelector = blockTagNames.join(',');

const rootBlockTagNames = new Set(
  [...blockTagNames, 'ul', 'ol', 'dl', 'table', 'hr', 'main', 'aside', 'nav', 'form'].map((name) =>
    name.toUpperCase(),
  ),
);

export const isText = (node: Node | null | undefined): node is Text =>
  node?.nodeType === Node.TEXT_NODE;

/** The `div` or `p` with which the editor wraps the text of a list item. */
export function isListPresentationShape(element: Element): boolean {
  const item = element.parentElement;
  return (
    (element.tagName === 'DIV' || element.tagName === 'P') &&
    element.getAttribute('role') === 'presentation' &&
    item?.tagName === 'LI' &&
    (item.parentElement?.tagName === 'UL' || item.parentElement?.tagName === 'OL')
  );
}

/** Whether an element only gives the caret a place in an empty list item. */
export function isListCaretPlaceholder(element: Element): boolean {
  return (
    isListPresentationShape(element) &&
    readVisibleText(element) === '' &&
    !element.querySelector('img,video,hr,table,[contenteditable]')
  );
}

export function isRoosterDomBlockElement(element: Element): element is HTMLElement {
  return (
    element.matches(blockSelector) &&
    !element.querySelector(blockSelector) &&
    !isListCaretPlaceholder(element)
  );
}

export function isRoosterRootInlineNode(node: Node): boolean {
  if (isText(node)) return true;
  return (
    node instanceof Element &&
    !rootBlockTagNames.has(node.tagName) &&
    (node.tagName === 'BR' || !node.querySelector(blockSelector))
  );
}

/** Finds all owners in document order. */
export function collectRoosterDomOwners(root: HTMLElement): DomOwner[] {
  const owners: DomOwner[] = [];
  const collectIn = (parent: HTMLElement) => {
    const type = parent === root ? 'rootInlineRun' : 'nestedInlineRun';
    let run: Node[] = [];
    const endRun = () => {
      // Elsewhere than under the root, most of them are the line breaks of the source.
      const isOwner = parent === root ? run.length > 0 : run.some(hasVisibleText);
      if (isOwner) owners.push({ type, parent, nodes: run });
      run = [];
    };
    for (const node of listChildNodes(parent)) {
      if (isRoosterRootInlineNode(node)) {
        run.push(node);
        continue;
      }
      endRun();
      if (!(node instanceof HTMLElement)) continue;
      const isBlock = node.matches(blockSelector) && !node.querySelector(blockSelector);
      if (!isBlock) collectIn(node);
      else if (!isListCaretPlaceholder(node)) owners.push({ type: 'element', element: node });
    }
    endRun();
  };
  collectIn(root);
  return owners;
}

const hasVisibleText = (node: Node) => /\S/.test(node.textContent ?? '');

/** The children of an element without comments. */
function listChildNodes(element: HTMLElement): Node[] {
  return [...element.childNodes].filter(({ nodeType }) => nodeType !== Node.COMMENT_NODE);
}

/** Whether an owner still shows one whole paragraph. */
export function isLiveRoosterDomOwner(root: HTMLElement, owner: DomOwner): boolean {
  if (owner.type === 'element') {
    const { element } = owner;
    return element !== root && root.contains(element) && isRoosterDomBlockElement(element);
  }
  const { parent, nodes } = owner;
  const [first] = nodes;
  if (!first || !root.contains(parent)) return false;
  const siblings = listChildNodes(parent);
  const start = siblings.indexOf(first);
  const isInline = (node: Node | undefined) => node !== undefined && isRoosterRootInlineNode(node);
  return (
    start >= 0 &&
    nodes.every((node, index) => siblings[start + index] === node && isInline(node)) &&
    !isInline(siblings[start - 1]) &&
    !isInline(siblings[start + nodes.length])
  );
}

/** Lists an element and its ancestors below the root; undefined if it isn't in the root. */
export function listElementsBelowRoot(
  root: HTMLElement,
  element: Element | null,
): Element[] | undefined {
  const path: Element[] = [];
  for (let current = element; current !== root; current = current.parentElement) {
    if (!current) return undefined;
    path.push(current);
  }
  return path;
}

export function isInsideSemanticClassBlock(
  root: HTMLElement,
  element: Element,
  className: string | undefined,
): boolean {
  if (!className) return false;
  return Boolean(
    listElementsBelowRoot(root, element)?.some(({ classList }) => classList.contains(className)),
  );
}

export function resolveDomOwnerKind(
  root: HTMLElement,
  owner: DomOwner,
  signatureClassName: string | undefined,
): EditorProofreadingBlockKind {
  const element = owner.type === 'element' ? owner.element : owner.parent;
  const path = listElementsBelowRoot(root, element) ?? [];
  const isQuoted = path.some(
    ({ tagName, classList }) =>
      tagName === 'BLOCKQUOTE' || classList.contains(bodySpecialClassNames.quote),
  );
  if (isQuoted) return 'quote';
  const isSigned = isInsideSemanticClassBlock(root, element, signatureClassName);
  return isSigned ? 'signature' : 'paragraph';
}

export type OwnerIndexByAnchorNode = WeakMap<Node, number>;

export function createOwnerIndexByAnchorNode(owners: readonly DomOwner[]): OwnerIndexByAnchorNode {
  const indexes: OwnerIndexByAnchorNode = new WeakMap();
  for (const [index, owner] of owners.entries()) {
    for (const node of getAnchorNodes(owner)) indexes.set(node, index);
  }
  return indexes;
}

export function getAnchorNodes(owner: DomOwner): readonly Node[] {
  return owner.type === 'element' ? [owner.element] : owner.nodes;
}

export function findNearestOwnerIndex(
  root: HTMLElement,
  ownerIndexByAnchorNode: OwnerIndexByAnchorNode,
  node: Node,
): number | undefined {
  for (let current: Node | null = node; current && current !== root; current = current.parentNode) {
    const index = ownerIndexByAnchorNode.get(current);
    if (index !== undefined) return index;
  }
  return undefined;
}

const markup = '[contenteditable]';
const invisible = /[\s\u200B\u2060\uFEFF\uFFFC]+/g;

/** Only the letters count when a paragraph is compared with what shows it. */
export const toVisibleText = (text: string) => text.replace(invisible, '');

/** The text of a node without spaces, and without the objects in it. */
function readVisibleText(node: Node): string {
  if (!(node instanceof Element) || !node.querySelector(markup)) {
    const isObject = node instanceof Element && node.matches(markup);
    return isObject ? '' : toVisibleText(node.textContent ?? '');
  }
  return [...node.childNodes].map(readVisibleText).join('');
}

export function readOwnerText(owner: DomOwner): string {
  return getAnchorNodes(owner).map(readVisibleText).join('');
}
