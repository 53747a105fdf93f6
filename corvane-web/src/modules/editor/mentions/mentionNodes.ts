/*
 * Holds the DOM steps of a mention: recognising the key, wrapping the typed text in a marker,
 * building the button for a person and placing the caret beside such a button. No state is kept
 * between calls. The marker replaces text in the document at once, while the button is returned
 * unattached for the caller to insert.
 */
import { mentionNodeClassName } from 'corvane-core-sdk';
import type { MailBoxDisplayItem } from 'corvane-utils';
import { isElement, isText } from '../core/nodeTypes.ts';

/** With an input method on Windows, Shift+2 is reported as "Process". */
export function isKeyboardEventForAt({ key, code, shiftKey }: KeyboardEvent): boolean {
  return key === '@' || (key === 'Process' && code === 'Digit2' && shiftKey);
}

export function moveCursorTo(selection: Selection, node: Node, offset: number): void {
  selection.collapse(node, offset);
}

/** Wraps the last "@" before the caret, with what was typed after it, in a marker element. */
export function insertMentionNode(selection: Selection): HTMLElement | undefined {
  const { anchorNode, anchorOffset } = selection;
  if (!selection.isCollapsed || !anchorNode) return undefined;
  const isInText = isText(anchorNode);
  // In an element the offset counts child nodes, so this takes the node just before the caret.
  const text = isInText ? anchorNode : anchorNode.childNodes[anchorOffset - 1];
  if (!isText(text)) return undefined;

  const end = isInText ? anchorOffset : text.length;
  const start = text.data.slice(0, end).lastIndexOf('@');
  // With the caret outside the text node, the "@" has to be its very last character.
  if (start < 0 || (!isInText && start !== end - 1)) return undefined;
  if (end < text.length) text.splitText(end);
  const typed = start > 0 ? text.splitText(start) : text;
  const marker = text.ownerDocument.createElement('span');
  marker.textContent = typed.data;
  typed.replaceWith(marker);
  return marker;
}

export function buildMentionNode({ name, addr }: MailBoxDisplayItem): HTMLInputElement {
  const node = document.createElement('input');
  node.type = 'button';
  node.className = mentionNodeClassName;
  node.value = `@${name || addr}`;
  node.title = addr;
  node.style.cssText =
    'font-family: inherit; font-size: inherit; border: none; cursor: pointer; margin: 0 2px 0 0; background-color: transparent; color: #0284C0';
  return node;
}

/** A mention is a button, which would take the focus from the text, and with it what is typed next. */
export function putCaretBesideMention(event: MouseEvent): void {
  const { target: mention, button, clientX } = event;
  if (button !== 0 || !isElement(mention) || !mention.matches('input[type="button"]')) return;
  const { parentNode, ownerDocument } = mention;
  const selection = ownerDocument.getSelection();
  if (!parentNode || !selection) return;
  // This also keeps the browser from placing the caret, so the lines below do it. For a button at
  // 100 with a width of 40, a click at 115 puts it before, one at 125 behind.
  event.preventDefault();
  mention.closest<HTMLElement>('[contenteditable="true"]')?.focus({ preventScroll: true });
  const { left, width } = mention.getBoundingClientRect();
  const index = [...parentNode.childNodes].indexOf(mention);
  moveCursorTo(selection, parentNode, clientX < left + width / 2 ? index : index + 1);
}
