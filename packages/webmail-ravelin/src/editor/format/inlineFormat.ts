import { getStyle, isElement } from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorRange, EditorSelection } from '../types.ts';

/** How elements carry a format: by their tag, or by a property of their inline style. */
export interface InlineFormat {
  tags?: readonly string[];
  property?: string;
  /** The attribute of a `font` element for the same thing. */
  fontAttribute?: string;
  /** A line of `text-decoration`, which can have several. */
  line?: 'underline' | 'line-through';
}

/**
 * Runs the step on the text that the command is for: each selected cell, the selected text or, at a
 * caret, what is typed next.
 */
export function formatSelection(editor: Editor, format: (range: EditorRange) => void): void {
  const cells = editor.selection.getSelectedRanges();
  if (cells.length > 0) {
    for (const cell of cells) format(cell);
    return;
  }
  const range = editor.selection.getRange().cloneRange();
  if (!range.collapsed) {
    format(takeInLocked(range.adjustmentBoundary()));
    range.select(true);
    return;
  }
  const filler = takeFiller(range);
  format(range.selectNode(filler));
  range.setStartAtLast(filler).collapse(true).select(true);
}

/** Widens the range so that it ends in no variable or mention, which can't be split. */
function takeInLocked(range: EditorRange): EditorRange {
  const findLocked = (node: Node) =>
    domHelper.findParent(node, (element) => element.contentEditable === 'false', true);
  const atStart = findLocked(range.startContainer);
  const atEnd = findLocked(range.endContainer);
  if (atStart) range.setStartBefore(atStart);
  if (atEnd) range.setEndAfter(atEnd);
  return range;
}

/** An invisible text at the caret, which can carry a format. */
function takeFiller(range: EditorRange): Text {
  const { startContainer } = range;
  if (domHelper.isText(startContainer) && domHelper.isFillChar(startContainer)) {
    if (startContainer.length > 0) return startContainer;
  }
  const filler = range.document.createTextNode(domHelper.fillChar);
  range.insertNode(filler);
  range.document.addEventListener('input', () => removeLineBreakBehind(filler), { once: true });
  return filler;
}

/** An empty line needs its line break. Behind text, it would be another line in plain text. */
function removeLineBreakBehind(filler: Text): void {
  const block = domHelper.findParent(filler, domHelper.isBlockElm);
  const last = block && domHelper.findLastDeepChild(block);
  if (domHelper.isFillChar(filler) || !last || !isElement(last) || !domHelper.isBr(last)) return;
  const between = last.ownerDocument.createRange();
  between.setStartAfter(filler);
  between.setEndBefore(last);
  const content = between.cloneContents();
  const isEmpty = domHelper.withoutFillChar(content.textContent ?? '') === '';
  if (isEmpty && !content.querySelector(`br, ${domHelper.contentSelector}`)) last.remove();
}

/** Takes a format off the content of the range. An element that reaches out of it is split. */
export function clearInlineFormat(range: EditorRange, format: InlineFormat): void {
  const hasFormat = (element: HTMLElement) => carriesFormat(element, format);
  splitInlineParents(range, hasFormat);
  // The range doesn't follow the elements that go.
  const bookmark = range.createBookmark();
  const elements: HTMLElement[] = [];
  range.traversal(
    (node) => elements.push(node as HTMLElement),
    (node) => isElement(node) && hasFormat(node),
  );
  for (const element of elements) removeFormat(element, format);
  range.moveToBookmark(bookmark);
}

function carriesFormat(element: HTMLElement, format: InlineFormat): boolean {
  const { tags = [], property, fontAttribute, line } = format;
  if (domHelper.isBlockElm(element) || domHelper.isBookmarkNode(element)) return false;
  if (tags.includes(element.tagName.toLowerCase())) return true;
  if (fontAttribute && element.tagName === 'FONT' && element.hasAttribute(fontAttribute)) {
    return true;
  }
  if (line) return element.style.textDecorationLine.split(' ').includes(line);
  return !!property && element.style.getPropertyValue(property) !== '';
}

function removeFormat(element: HTMLElement, format: InlineFormat): void {
  const { tags = [], property, fontAttribute, line } = format;
  if (property) domHelper.removeStyle(element, property);
  if (fontAttribute) element.removeAttribute(fontAttribute);
  if (line) {
    const lines = element.style.textDecorationLine.split(' ').filter((other) => other !== line);
    domHelper.removeStyle(element, 'text-decoration');
    if (lines.some(Boolean)) element.style.textDecoration = lines.join(' ');
  }

  const isFormatTag = tags.includes(element.tagName.toLowerCase());
  const isPlainSpan = element.matches('span, font') && element.attributes.length === 0;
  if (!isFormatTag && !isPlainSpan) return;
  if (isFormatTag && element.attributes.length > 0) {
    // Its tag goes, and the rest of what it does stays.
    const span = element.ownerDocument.createElement('span');
    for (const { name, value } of element.attributes) span.setAttribute(name, value);
    element.before(span);
    span.append(element);
  }
  element.replaceWith(...element.childNodes);
}

/**
 * Splits the inline elements around the range that pass, so that none reaches out of it. At a caret,
 * a block can then go between their halves.
 */
export function splitInlineParents(
  range: EditorRange,
  test: (element: HTMLElement) => boolean = () => true,
): void {
  const bookmark = takeInLocked(range).createBookmark();
  if (bookmark.id) return;
  for (const marker of [bookmark.start, bookmark.end]) {
    const inlineParents: HTMLElement[] = [];
    let parent = marker?.parentElement;
    for (; parent && !domHelper.isBlockElm(parent); parent = parent.parentElement) {
      inlineParents.push(parent);
    }
    const outermost = inlineParents.findLast(test);
    if (!marker || !outermost) continue;
    domHelper.splitAround(marker, outermost);
    const outside = marker === bookmark.start ? marker.previousSibling : outermost;
    if (outside && domHelper.isEmptyInlineElement(outside)) outside.remove();
    if (!bookmark.end && domHelper.isEmptyInlineElement(outermost)) outermost.remove();
  }
  range.moveToBookmark(bookmark);
}

/** Gives the content of the range a style, which replaces those inside it. */
export function applyInlineStyle(range: EditorRange, format: InlineFormat, value: string): void {
  const { property = '' } = format;
  const elements: HTMLElement[] = [];
  range.traversal(
    (node) => elements.push(node as HTMLElement),
    (node) => isElement(node) && node.tagName !== 'SPAN' && carriesFormat(node, format),
  );
  for (const element of elements) removeFormat(element, format);
  range.applyInlineStyle('span', { style: `${property}:${value}` });
  if (property !== 'color') return;
  // A link has a colour of its own.
  range.traversal(
    (node) => (node as HTMLElement).style.setProperty(property, value),
    (node) => domHelper.isTagNode(node, 'a'),
  );
}

/** The element whose format is that of the selection: the one around its first character. */
export function findFormatElement(selection: EditorSelection): HTMLElement | null {
  const cell = selection.getSelectedRanges()[0];
  const selected = cell ?? selection.getRange();
  if (selected.collapsed) return selection.getStart();
  const range = selected.cloneRange().adjustmentBoundary().shrinkBoundary(true);
  const { startContainer } = range;
  const node = startContainer.childNodes[range.startOffset] ?? startContainer;
  return isElement(node) ? node : node.parentElement;
}

/** Of a longer selection, only the beginning is looked at. */
const maxTexts = 200;

/** The computed value that all selected texts have in common. */
export function readCommonStyle(selection: EditorSelection, property: string): string | undefined {
  const start = findFormatElement(selection);
  if (!start) return undefined;
  const value = getStyle(start, property);
  const range = selection.getSelectedRanges()[0] ?? selection.getRange();
  const covered = range.document.createRange();
  covered.setStart(range.startContainer, range.startOffset);
  covered.setEnd(range.endContainer, range.endOffset);
  const walker = range.document.createTreeWalker(range.body, NodeFilter.SHOW_TEXT);
  walker.currentNode = start;
  for (let count = 0; count < maxTexts && !covered.collapsed; count += 1) {
    const text = walker.nextNode() as Text | null;
    if (!text || covered.comparePoint(text, Math.min(1, text.length)) > 0) break;
    if (domHelper.isWhitespace(text) || !text.parentElement) continue;
    if (getStyle(text.parentElement, property) !== value) return undefined;
  }
  return value;
}
