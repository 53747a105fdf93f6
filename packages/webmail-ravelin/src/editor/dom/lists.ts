import * as domUtils from '../../dom/domUtils.ts';
import { fillListBlock } from '../core/contentHelpers.ts';
import type { Editor } from '../types.ts';
import { isTagNode, isWhitespace } from './nodeTests.ts';

export function setListDefaultStyle(list: HTMLElement | null | undefined): void {
  if (list) Object.assign(list.style, { padding: '0 0 0 24px', margin: '2px 0' });
}

/** Makes lists whole: each item is in a list, each list holds items only, and each item blocks. */
export function processLists(container: HTMLElement, editor: Editor): void {
  for (const item of domUtils.find(container, 'li', true)) {
    if (!item.closest('ol, ul')) wrapItems(item);
  }
  for (const list of domUtils.find(container, 'ol, ul', true)) {
    if (!list.firstChild) {
      list.remove();
      continue;
    }
    moveIntoItems(list);
    // Outside the text that is being edited there is no caret to keep.
    fillListBlock(list, list.ownerDocument === editor.getDoc() ? editor : null);
  }
}

/** Puts an item without a list into one, with the items that follow directly. */
function wrapItems(item: HTMLElement): void {
  const list = domUtils.before(item, item.ownerDocument.createElement('ul'));
  setListDefaultStyle(list);
  let next: ChildNode | null = item;
  while (next && (isTagNode(next, 'li') || isWhitespace(next))) {
    const node: ChildNode = next;
    next = next.nextSibling;
    list.append(node);
  }
}

function moveIntoItems(list: HTMLElement): void {
  let item: ChildNode | undefined;
  for (const child of [...list.childNodes]) {
    if (isWhitespace(child)) continue;
    if (isTagNode(child, 'li')) {
      item = child;
      continue;
    }
    item ??= domUtils.prepend(list, list.ownerDocument.createElement('li'));
    item.appendChild(child);
  }
}
