import { isElement } from '../../dom/domUtils.ts';
import { EDITOR_ITEM_SELECT_CLASS, isBookmarkNode } from '../dom/domHelper.ts';

/**
 * What plug-ins add to the text only while it is edited has this attribute. With the value `remove`,
 * the element is left out of mails and undo levels with its content, and with `unwrap` without it.
 */
export const EDITING_MARK = 'data-editing-mark';

const unwrapped = `[${EDITING_MARK}="unwrap"]`;
const removed = `[${EDITING_MARK}="remove"]`;
const marks = new RegExp(`${EDITING_MARK}|zuv_bookmark|${EDITOR_ITEM_SELECT_CLASS}`);

const emptyBookmark = /<span id="_zuv_bookmark_[^<>]*><\/span>/g;

export function isRemovedMark(node: Node): boolean {
  return isBookmarkNode(node) || (isElement(node) && node.matches(removed));
}

export function isUnwrappedMark(node: Node): node is HTMLElement {
  return isElement(node) && node.matches(unwrapped);
}

export function removeEditingMarks(editedHtml: string): string {
  // Parsing takes much longer than these searches, and most bodies have no other marks.
  const html = editedHtml.replace(emptyBookmark, '');
  if (!marks.test(html)) return html;
  const template = document.createElement('template');
  template.innerHTML = html;
  const { content } = template;
  for (const element of content.querySelectorAll(`${removed}, .zuv_bookmark`)) element.remove();
  for (const element of content.querySelectorAll(unwrapped)) {
    element.replaceWith(...element.childNodes);
  }
  for (const cell of content.querySelectorAll(`.${EDITOR_ITEM_SELECT_CLASS}`)) {
    cell.classList.remove(EDITOR_ITEM_SELECT_CLASS);
    if (cell.classList.length === 0) cell.removeAttribute('class');
  }
  return template.innerHTML;
}

/** Runs a change that moves texts to another parent. A caret in them stays where it was. */
export function keepSelection(moved: Node, change: () => void): void {
  const selection = moved.ownerDocument?.getSelection();
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
  const isInside = moved.contains(anchorNode ?? null) || moved.contains(focusNode ?? null);
  change();
  if (!isInside || !anchorNode?.isConnected || !focusNode?.isConnected) return;
  selection?.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
}

/** Takes an unwrapped mark out of the text now. */
export function unwrapMark(mark: Element): void {
  keepSelection(mark, () => mark.replaceWith(...mark.childNodes));
}
