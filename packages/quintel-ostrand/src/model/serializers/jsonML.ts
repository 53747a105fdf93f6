import { isPlainObject } from '../ImmutableRecord.ts';

export type Attributes = Readonly<Record<string, unknown>>;

/**
 * The tree in which all formats meet: a tag, attributes if there are any, and the children. An empty
 * list is no element, and a list of elements stands for its members.
 */
export type ASL = readonly (string | Attributes | ASL)[];

export const isElementTree = (tree: unknown): tree is ASL & { readonly 0: string } =>
  Array.isArray(tree) && typeof tree[0] === 'string';

const hasAttributes = (tree: ASL) => isPlainObject(tree[1]);

export const getTag = (tree: ASL) => (isElementTree(tree) ? String(tree[0]) : '');

export const getAttributes = (tree: ASL): Attributes =>
  hasAttributes(tree) ? (tree[1] as Attributes) : {};

export const getChildren = (tree: ASL) =>
  tree.slice(hasAttributes(tree) ? 2 : 1) as (ASL | string)[];

/** The children without texts of their own, which only leaves have. */
export function getChildTrees(tree: ASL): readonly ASL[] {
  const children = getChildren(tree);
  const isTree = (child: ASL | string): child is ASL => typeof child !== 'string';
  return children.every(isTree) ? children : children.filter(isTree);
}

const withChildren = (tree: ASL, children: readonly (ASL | string)[]): ASL => [
  ...tree.slice(0, hasAttributes(tree) ? 2 : 1),
  ...children,
];

export const isTextTree = (tree: ASL) => getAttributes(tree)['data-type'] === 'text';
const isLeafTree = (tree: ASL) => getAttributes(tree)['data-type'] === 'leaf';

// Long pastes have thousands of trees: they share their attributes.
const noAttributes: Attributes = Object.freeze({});
const textAttributes: Attributes = Object.freeze({ 'data-type': 'text' });

export const toLeafAttributes = (attributes: Attributes = noAttributes): Attributes =>
  Object.freeze({ ...attributes, 'data-type': 'leaf' });

export const createLeafTree = (text: string, attributes?: Attributes): ASL => [
  'span',
  toLeafAttributes(attributes),
  text,
];

/** Unlike a literal with a spread, leaves no room in the array for more. */
export function createTree(tag: string, attributes: Attributes, children: readonly ASL[]): ASL {
  const head: (string | Attributes | ASL)[] = [tag, attributes];
  return head.concat(children);
}

export const toTextTree = (leaves: readonly ASL[]): ASL =>
  createTree('span', textAttributes, leaves.length > 0 ? leaves : [createLeafTree('')]);

export const toParagraphTree = (children: readonly ASL[]): ASL =>
  createTree('p', noAttributes, children);

export const createTextTree = (...leaves: ASL[]): ASL => toTextTree(leaves);
export const createParagraphTree = (...children: ASL[]): ASL => toParagraphTree(children);

/** Whether data from outside is such a tree, with a document at its root. */
export function isDocumentTree(tree: unknown): tree is ASL {
  const isTree = (each: unknown): boolean =>
    isElementTree(each) &&
    getChildren(each).every((child) => typeof child === 'string' || isTree(child));
  return isElementTree(tree) && tree[0] === 'root' && isTree(tree);
}

/** A copy without some tags, and of a document only the first blocks. */
export function jsonMLGetDescription(
  tree: ASL,
  options: { ignore?: readonly string[]; maxParagraph?: number } = {},
): ASL {
  const { ignore = [], maxParagraph = Infinity } = options;
  const children = getChildren(tree)
    .slice(0, getTag(tree) === 'root' ? maxParagraph : undefined)
    .filter((child) => typeof child === 'string' || !ignore.includes(getTag(child)))
    .map((child) => (typeof child === 'string' ? child : jsonMLGetDescription(child, { ignore })));
  return withChildren(tree, children);
}

export function jsonMLAppendAt(tree: ASL, index: number, ...children: ASL[]): ASL {
  return withChildren(tree, getChildren(tree).toSpliced(index, 0, ...children));
}

/** Whether there is nothing but an empty paragraph. */
export function jsonMLIsEmptyContent(tree: ASL): boolean {
  const [paragraph, ...others] = getChildren(tree);
  if (paragraph === undefined) return true;
  if (others.length > 0 || typeof paragraph === 'string' || getTag(paragraph) !== 'p') return false;
  const [text, ...moreTexts] = getChildren(paragraph);
  if (text === undefined) return true;
  if (moreTexts.length > 0 || typeof text === 'string') return false;
  if (!isTextTree(text) && hasAttributes(text)) return false;
  const [leaf, ...moreLeaves] = getChildren(text);
  if (leaf === undefined) return true;
  return moreLeaves.length === 0 && typeof leaf !== 'string' && isLeafTree(leaf) && !leaf[2];
}

export function jsonMLGetText(tree: ASL): string {
  if (isLeafTree(tree)) return String(tree[2] ?? '');
  return getChildren(tree)
    .map((child) => (typeof child === 'string' ? child : jsonMLGetText(child)))
    .join('');
}
