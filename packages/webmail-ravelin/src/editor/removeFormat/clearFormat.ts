import { isElement } from '../../dom/domUtils.ts';
import { inheritCssNames, pushInlineCssDown } from '../core/contentHelpers.ts';
import * as domHelper from '../dom/domHelper.ts';
import { splitInlineParents } from '../format/inlineFormat.ts';
import type { EditorRange } from '../types.ts';

export interface ClearFormatOptions {
  /** The elements that are nothing but format. */
  tags?: readonly string[];
  /** Clears only this property. */
  style?: string;
  /** What other inline elements lose. */
  attributes?: readonly string[];
  /** Leaves links as they are. */
  notIncludeA?: boolean;
}

const formatTags =
  'b big code del dfn em font i ins kbd q samp small span strike strong sub sup tt u s var'.split(
    ' ',
  );
const formatAttributes = 'class style lang width height align hspace valign'.split(' ');

/** What whole lines lose. Their margins and the look of tables and lists stay. */
const lineStyles = [...inheritCssNames, 'background', 'background-color'].filter(
  (name) => !/^(?:list-style|border)/.test(name),
);

/** Removes the look of the text in the range, but not its structure. */
export function clearFormat(range: EditorRange, options: ClearFormatOptions = {}): void {
  const { tags = formatTags, attributes = formatAttributes, notIncludeA } = options;
  const isFormat = (element: HTMLElement) =>
    tags.includes(element.tagName.toLowerCase()) && !hasMeaning(element);

  for (const line of listLines(range)) {
    if (isCovered(line, range)) clearLineStyle(line, options.style);
    // The text outside the range keeps what it has from its line.
    else if (!options.style) pushInlineCssDown(line);
  }
  splitInlineParents(range, isFormat);
  const bookmark = range.createBookmark();
  const elements: HTMLElement[] = [];
  range.traversal(
    (node) => elements.push(node as HTMLElement),
    (node) => isElement(node) && !domHelper.isBookmarkNode(node),
  );
  for (const element of elements) {
    if (options.style) domHelper.removeStyle(element, options.style);
    else if (isFormat(element)) element.replaceWith(...element.childNodes);
    else if (element.tagName === 'A' && !notIncludeA) {
      domHelper.removeAttributes(element, attributes.join());
    }
  }
  range.moveToBookmark(bookmark);
}

/** Variables, mentions and the like are spans, too. */
function hasMeaning(element: HTMLElement): boolean {
  return (
    !element.isContentEditable || Object.keys(element.dataset).length > 0 || isBookmark(element)
  );
}

const isBookmark = (element: HTMLElement) => domHelper.isBookmarkNode(element);

/** The blocks that the range touches, the outer ones first. */
function listLines(range: EditorRange): HTMLElement[] {
  const lines = new Set(domHelper.findParents(range.startContainer, true, domHelper.isBlockElm));
  range.traversal(
    (node) => lines.add(node as HTMLElement),
    (node) => domHelper.isBlockElm(node),
  );
  for (const line of domHelper.findParents(range.endContainer, true, domHelper.isBlockElm)) {
    lines.add(line);
  }
  return [...lines].filter((line) => !domHelper.isBody(line));
}

function isCovered(line: HTMLElement, range: EditorRange): boolean {
  const native = range.document.createRange();
  native.setStart(range.startContainer, range.startOffset);
  native.setEnd(range.endContainer, range.endOffset);
  const first = domHelper.findFirstDeepChild(line) ?? line;
  const last = domHelper.findLastDeepChild(line) ?? line;
  const end = domHelper.isText(last) ? last.length : last.childNodes.length;
  return native.isPointInRange(first, 0) && native.isPointInRange(last, end);
}

function clearLineStyle(line: HTMLElement, style?: string): void {
  for (const name of style ? [style] : lineStyles) domHelper.removeStyle(line, name);
  if (!style && !/^T[DHR]$/.test(line.tagName)) domHelper.removeAttributes(line, 'align,lang');
}
