import { getStyle, remove, setStyle } from '../../dom/domUtils.ts';
import { dtd } from '../core/dtd.ts';
import * as domHelper from '../dom/domHelper.ts';
import { setListDefaultStyle } from '../dom/lists.ts';
import type { Editor } from '../types.ts';

/** The markers of each kind of list. A list inside another one has the next. */
export const listStyle: Record<string, readonly string[] | undefined> = {
  OL: ['decimal', 'lower-alpha', 'lower-roman', 'upper-alpha', 'upper-roman'],
  UL: ['circle', 'disc', 'square'],
};

export const isList = (node: Node | null | undefined): node is HTMLElement =>
  domHelper.isTagNode(node, 'ol') || domHelper.isTagNode(node, 'ul');

const isItem = (node: Node | null | undefined): node is HTMLElement =>
  domHelper.isTagNode(node, 'li');

const isEmptyList = (list: HTMLElement) => !list.querySelector('li') && domHelper.isEmptyNode(list);

/** An empty list, with default padding, in a document. */
export function createList(tagName: string, style: string | undefined, owner: Document) {
  const list = owner.createElement(tagName);
  setListDefaultStyle(list);
  if (style) setStyle(list, 'list-style-type', style);
  return list;
}

/** An empty list to put inside the given one. */
export function createNewList(list: HTMLElement, owner: Document): HTMLElement {
  const styles = listStyle[list.tagName] ?? [];
  const next = styles.indexOf(getStyle(list, 'list-style-type')) + 1;
  return createList(list.tagName, styles[next % styles.length], owner);
}

/** The element's children in an item, or as text blocks; an empty line if it has none. */
export function createNewTextBlock(
  editor: Editor,
  element?: HTMLElement | null,
  tagName = 'div',
): DocumentFragment {
  const owner = editor.getDoc();
  const fragment = owner.createDocumentFragment();
  let block: HTMLElement | undefined;
  for (const child of [...(element?.childNodes ?? [])]) {
    const isTextBlock = domHelper.isBlockElm(child) && tagName !== 'li';
    if (isTextBlock || !(domHelper.isText(child) || dtd[tagName]?.[child.nodeName])) {
      block = undefined;
      fragment.append(child);
      continue;
    }
    if (!block) {
      block = owner.createElement(tagName);
      block.style.cssText = domHelper.blockDefaultStyle;
      fragment.append(block);
    }
    block.append(child);
  }
  if (!fragment.firstChild) fragment.append(editor.getEmptyBlock());
  return fragment;
}

/** Puts a block in the place of an item, between two halves of the list. */
export function splitList(
  editor: Editor,
  list: HTMLElement,
  item: HTMLElement,
  replacement?: Node | null,
): void {
  const bookmarks = [...list.querySelectorAll('.zuv_bookmark')];
  const block = replacement ?? createNewTextBlock(editor, item, 'div');
  const rest = editor.selection.createRange();
  const after = rest.setEndAfter(list).setStartAfter(item).extractContents();
  removeFirstEmptyItem(after);
  if (after.textContent || after.querySelector('li')) list.after(after);
  list.after(block);
  if (item.parentElement && domHelper.isEmptyNode(item.parentElement)) {
    const itemList = item.parentElement;
    itemList.before(...bookmarks.filter((bookmark) => itemList.contains(bookmark)));
    itemList.remove();
  }
  item.remove();
  if (isEmptyList(list)) list.remove();
}

function removeFirstEmptyItem(fragment: DocumentFragment): void {
  for (let node = fragment.firstChild; node; node = node.firstChild) {
    if (isItem(node) && domHelper.isEmptyNode(node, true)) {
      node.remove();
      return;
    }
  }
}

/** Takes out what stands behind a list in its item, for the item that moves out of the list. */
function takeRest(editor: Editor, list: HTMLElement): readonly Node[] {
  const rest = editor.getDoc().createElement('div');
  while (list.nextSibling) rest.append(list.nextSibling);
  return [...(domHelper.isEmptyNode(rest) ? rest : createNewTextBlock(editor, rest)).childNodes];
}

/** Moves an item one level out; on the first level, it becomes a text block. */
export function outdentItem(editor: Editor, item: HTMLElement): void {
  const list = item.parentElement;
  const parent = list?.parentElement;
  if (!list || !parent || domHelper.isBody(list)) return;
  // A list can stand beside items, too.
  const items = [...list.children].filter((child) => isItem(child) || isList(child));
  const isFirst = items[0] === item;
  const isLast = items.at(-1) === item;
  const takeText = () => createNewTextBlock(editor, item);

  if (isItem(parent)) {
    const rest = takeRest(editor, list);
    const followers = list.cloneNode(false) as HTMLElement;
    while (item.nextSibling) followers.append(item.nextSibling);
    parent.after(item);
    item.append(...(followers.querySelector('li') ? [followers] : []), ...rest);
    if (isFirst) list.remove();
    if (domHelper.isEmptyNode(parent, true)) parent.remove();
  } else if (isFirst && isLast) {
    if (isList(parent)) {
      remove(list, true);
    } else {
      list.before(takeText());
      list.remove();
    }
  } else if (isFirst) {
    if (isList(parent)) {
      list.before(item);
    } else {
      list.before(takeText());
      item.remove();
    }
  } else if (isLast) {
    if (isList(parent)) {
      list.after(item);
    } else {
      list.after(takeText());
      item.remove();
    }
  } else {
    splitList(editor, list, item, isList(parent) ? createNewTextBlock(editor, item, 'li') : null);
    normalizeList(parent);
  }
}

/** Moves lists that stand beside an item into that item. */
export function normalizeList(element: HTMLElement): void {
  for (const list of element.querySelectorAll<HTMLElement>('ol, ul')) {
    const parent = list.parentElement;
    const previous = parent?.previousElementSibling;
    if (isItem(parent) && parent.firstChild === list && isItem(previous)) {
      previous.append(list);
      if (domHelper.isEmptyNode(parent, true)) parent.remove();
    } else if (isList(parent) && isItem(list.previousElementSibling)) {
      list.previousElementSibling.append(list);
    }
  }
}

/** Joins a list with its neighbours of the same kind and style. */
export function adjustList(
  list: HTMLElement,
  tagName: string,
  style: string,
  keepsEmpty?: boolean,
): void {
  const isSame = (node: ChildNode | null): node is HTMLElement =>
    domHelper.isTagNode(node, tagName) && getMarker(node as HTMLElement) === style;
  const { nextSibling } = list;
  if (isSame(nextSibling)) {
    list.append(...nextSibling.childNodes);
    nextSibling.remove();
  }
  if (domHelper.isFillChar(list.nextSibling)) list.nextSibling?.remove();
  const { previousSibling } = list;
  if (isSame(previousSibling)) {
    previousSibling.append(...list.childNodes);
    list.remove();
  }
  if (domHelper.isFillChar(list.previousSibling)) list.previousSibling?.remove();
  if (!keepsEmpty && list.isConnected && domHelper.isEmptyBlock(list)) list.remove();
}

export function getMarker(list: HTMLElement): string {
  return getStyle(list, 'list-style-type') || (list.tagName === 'OL' ? 'decimal' : 'disc');
}

/** Whether the element lies in the item's first child. */
export function isLiFirstChid(element: HTMLElement, item: HTMLElement): boolean {
  if (domHelper.isTagNode(element, 'li')) return false;
  for (let node = element; node.parentElement; node = node.parentElement) {
    if (node.parentElement === item) return !node.previousSibling;
  }
  return false;
}
