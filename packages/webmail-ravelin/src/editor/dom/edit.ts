import { isElement } from '../../dom/domUtils.ts';
import { hyphenate } from '../../dom/styles.ts';
import { dtd } from '../core/dtd.ts';
import { blockDefaultStyle } from './constants.ts';
import {
  isBlockElm,
  isBookmarkNode,
  isEmptyInlineElement,
  isText,
  isUnseenWhitespace,
  isWhitespace,
} from './nodeTests.ts';

/** Joins adjacent texts, but not in text that is being edited: the caret would be lost. */
export function normalize(element: HTMLElement): void {
  if (!element.isContentEditable && !isBookmarkNode(element)) element.normalize();
}

/** Splits a text, and returns the part after the offset. */
export function split(text: Text, offset: number): Text {
  return text.splitText(offset);
}

/** Puts the marker, which is inside the element, between two halves of the element. */
export function splitAround(marker: Element, element: Element): void {
  const firstHalf = marker.ownerDocument.createRange();
  firstHalf.setStartBefore(element);
  firstHalf.setEndBefore(marker);
  element.before(firstHalf.extractContents(), marker);
}

/** Removes a property from the inline style. */
export function removeStyle(element: HTMLElement, property: string): void {
  element.style.removeProperty(hyphenate(property));
  if (!element.style.length) element.removeAttribute('style');
}

export function setAttributes(element: Element, attributes: Record<string, string | number>): void {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
}

/** Takes names separated by commas. */
export function removeAttributes(element: Element, names: string): void {
  for (const name of names.split(',')) element.removeAttribute(name.trim());
}

/** Removes empty texts and empty inline elements beside the node, up to the next content. */
export function clearEmptySibling(
  node: Node,
  ignoreNext?: boolean | 0 | 1,
  ignorePrevious?: boolean | 0 | 1,
): void {
  const sides = [
    ignoreNext ? null : ('nextSibling' as const),
    ignorePrevious ? null : ('previousSibling' as const),
  ];
  for (const side of sides) {
    if (!side) continue;
    for (let sibling = node[side]; sibling; sibling = node[side]) {
      if (!isEmptyInlineElement(sibling) && !isUnseenLineBreak(sibling)) break;
      sibling.remove();
    }
  }
}

/** A space always counts as content here, since it is what users type. */
function isUnseenLineBreak(node: Node): boolean {
  return isUnseenWhitespace(node) && !node.nodeValue?.includes(' ');
}

/** Removes white space at both ends that has no effect on what a reader sees. */
export function trimWhiteTextNode(element: HTMLElement): void {
  while (isUnseenWhitespace(element.firstChild)) element.firstChild?.remove();
  while (isUnseenWhitespace(element.lastChild)) element.lastChild?.remove();
}

/** Wraps each run of texts and inline elements in a new block. */
export function wrapChildBlock(container: HTMLElement, tagName: string): void {
  const isLoose = (node: Node) =>
    isText(node) ||
    (isElement(node) &&
      !isBlockElm(node) &&
      !!dtd[tagName]?.[node.tagName] &&
      !dtd.$cdata[node.tagName]);

  let run: ChildNode[] = [];
  function wrapRun(end: ChildNode | null) {
    // The line breaks between the blocks of a source text aren't lines of their own.
    if (run.length < container.childNodes.length && run.every(isWhitespace)) run = [];
    if (run.length === 0) return;
    const block = container.ownerDocument.createElement(tagName);
    block.style.cssText = blockDefaultStyle;
    container.insertBefore(block, end);
    block.append(...run);
    run = [];
  }
  for (const child of [...container.childNodes]) {
    if (isLoose(child)) run.push(child);
    else wrapRun(child);
  }
  wrapRun(null);
}
