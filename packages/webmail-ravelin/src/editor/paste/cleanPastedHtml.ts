import * as domUtils from '../../dom/domUtils.ts';
import { filterCssMap, isRemovableNode } from '../core/contentHelpers.ts';
import { convertBlockSpacing } from '../dom/blockSpacing.ts';
import { EDITOR_WRAP_CLASS } from '../dom/domHelper.ts';
import { replaceFontToSpan } from '../dom/fontElements.ts';
import { processLists } from '../dom/lists.ts';
import { formatCSSText, parseCSSText } from '../dom/styleText.ts';
import { processColGroups, processTables } from '../dom/tables.ts';
import type { Editor } from '../types.ts';
import {
  cleanTableCellWhiteSpace,
  detectWordOrExcel,
  removeRedundantNode,
  setDefaultTableBorder,
} from './cleaning.ts';
import { mergeStyle } from './mergeStyle.ts';
import { writePasteHtmlInSteps } from './pasteFrame.ts';
import { buildWordLists, takeWordLists } from './wordLists.ts';

/**
 * Brings the HTML of another program into the shape of the editor's own text. Everything that needs
 * a style or a size is read in the frame. Yields between steps of at most some 100 ms for 10,000
 * cells.
 */
export function* cleanPastedHtml(
  editor: Editor,
  iframe: HTMLIFrameElement,
  html: string,
): Generator<undefined, HTMLElement> {
  // The sanitiser removes the elements in which a program names itself.
  const { isWord, isExcel } = detectWordOrExcel(new DOMParser().parseFromString(html, 'text/html'));
  const isFromOffice = isWord || isExcel;
  const body = yield* writePasteHtmlInSteps(iframe, html);
  const view = body.ownerDocument.defaultView;
  yield;

  const wordLists = takeWordLists(body);
  if (view) mergeStyle(view);
  yield;
  removeRedundantNode(body, isFromOffice);
  buildWordLists(wordLists);
  for (const font of domUtils.find(body, 'font', true)) replaceFontToSpan(font);
  for (const element of domUtils.find(body, '*', true)) {
    if (isRemovableNode(element)) element.remove();
  }
  yield;
  if (isExcel) {
    setDefaultTableBorder(body);
    cleanTableCellWhiteSpace(body);
    yield;
  }
  processColGroups(body);
  yield;
  convertBlockSpacing(body, editor);
  processTables(body);
  processLists(body, editor);
  yield;
  cleanStyles(body, isFromOffice);
  return body;
}

function cleanStyles(body: HTMLElement, isFromOffice: boolean): void {
  // The cells of a sheet share a few styles.
  const cleanedStyles = new Map<string, string>();
  for (const element of domUtils.find(body, '[style]', true)) {
    const style = element.getAttribute('style') ?? '';
    const cleaned = cleanedStyles.get(style) ?? formatCSSText(filterCssMap(parseCSSText(style)));
    cleanedStyles.set(style, cleaned);
    if (cleaned) element.setAttribute('style', cleaned);
    else element.removeAttribute('style');
  }
  if (!isFromOffice) return;
  // Without their style sheet, the classes mean nothing.
  for (const element of domUtils.find(body, '[class], [lang]', true)) {
    if (!element.classList.contains(EDITOR_WRAP_CLASS)) element.removeAttribute('class');
    element.removeAttribute('lang');
  }
}
