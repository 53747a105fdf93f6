import { isElement } from '../../dom/domUtils.ts';
import { dtd } from '../core/dtd.ts';
import { EDITOR_BODY_CLASS, fillChar } from './constants.ts';

const fillChars = new RegExp(fillChar, 'g');
/** A non-breaking space is content: it keeps its width. */
const visibleCharacter = new RegExp(`[^ \\t\\r\\n${fillChar}]`);
const blanks = new RegExp(`[ \\t\\r\\n${fillChar}]`, 'g');
/** Matches what is content even without text. */
export const contentSelector = Object.keys(dtd.$isNotEmpty)
  .filter((name) => name === name.toLowerCase())
  .join();

type MaybeNode = Node | null | undefined;

export function isText(node: MaybeNode): node is Text {
  return node?.nodeType === Node.TEXT_NODE;
}

/** Whether the node is the editable root. */
export function isBody(node: MaybeNode): boolean {
  return (
    !!node &&
    (node.nodeName === 'BODY' || (isElement(node) && node.classList.contains(EDITOR_BODY_CLASS)))
  );
}

export function isBlockElm(node: MaybeNode): boolean {
  return !!node && isElement(node) && !!dtd.$block[node.tagName];
}

export function isTagNode(node: MaybeNode, tagName: string): boolean {
  return !!node && isElement(node) && node.tagName.toLowerCase() === tagName.toLowerCase();
}

export function isBr(node: MaybeNode): boolean {
  return isTagNode(node, 'br');
}

/** A hidden element that keeps a selection across changes of the document. */
export function isBookmarkNode(node: MaybeNode): boolean {
  return !!node && isElement(node) && node.id.startsWith('_zuv_bookmark_');
}

export function isNoteBookmarkNode(node: Node): boolean {
  return !isBookmarkNode(node);
}

/** Whether the node is a text of blanks, line breaks and filler characters only. */
export function isWhitespace(node: MaybeNode): boolean {
  return isText(node) && !visibleCharacter.test(node.data);
}

/** Whether the node is a text of filler characters only or, with `isStart`, begins with one. */
export function isFillChar(node: MaybeNode, isStart?: boolean | 0 | 1): boolean {
  if (!isText(node)) return false;
  return isStart ? node.data.startsWith(fillChar) : withoutFillChar(node.data) === '';
}

/** Whether the node is white space that takes no room: it is at the end of a line, or a filler. */
export function isUnseenWhitespace(node: MaybeNode): boolean {
  if (!node || !isWhitespace(node)) return false;
  if (isFillChar(node)) return true;
  const { parentNode, previousSibling, nextSibling } = node;
  const isInBlock = isBlockElm(parentNode) || isBody(parentNode);
  const isLineEnd = (side: Node | null) => (side ? isBlockElm(side) || isBr(side) : isInBlock);
  return parentNode?.nodeName !== 'PRE' && (isLineEnd(previousSibling) || isLineEnd(nextSibling));
}

export function withoutFillChar(text: string): string {
  return text.replace(fillChars, '');
}

/**
 * Whether the node holds nothing that a reader would see. With `countsBlanks`, blanks, line breaks
 * and bookmarks are content too: removing such an empty node changes nothing at all.
 */
export function isEmptyNode(node: Node, countsBlanks?: boolean | 0 | 1): boolean {
  const text = node.textContent ?? '';
  if (countsBlanks ? withoutFillChar(text) !== '' : visibleCharacter.test(text)) return false;
  if (!isElement(node)) return true;
  if (dtd.$isNotEmpty[node.tagName] || node.querySelector(contentSelector)) return false;
  return !countsBlanks || ![node, ...node.querySelectorAll('br, span')].some(isPlaceholder);
}

function isPlaceholder(node: Node): boolean {
  return isBr(node) || isBookmarkNode(node);
}

/**
 * 1 for an element without text and without pictures, tables and the like. `pattern` matches, with
 * the flag `g`, the characters that don't count as text.
 */
export function isEmptyBlock(node: MaybeNode, pattern: RegExp = blanks): 0 | 1 {
  if (!node || !isElement(node)) return 0;
  if (node.textContent?.replace(pattern, '')) return 0;
  return node.querySelector(contentSelector) ? 0 : 1;
}

/** 1 for an inline element that can go without a trace. One that holds a blank can't. */
export function isEmptyInlineElement(node: MaybeNode): 0 | 1 {
  if (!node || !isElement(node) || !dtd.$removeEmpty[node.tagName]) return 0;
  for (const child of node.childNodes) {
    if (isBookmarkNode(child)) return 0;
    if (isElement(child) && !isEmptyInlineElement(child)) return 0;
    if (isText(child) && withoutFillChar(child.data) !== '') return 0;
  }
  return 1;
}

/** Whether the parent holds nothing else but white space. */
export function isOnlyChild(node: Node): boolean {
  const siblings = [...(node.parentNode?.childNodes ?? [])].filter((sibling) => sibling !== node);
  return siblings.every(isWhitespace);
}
