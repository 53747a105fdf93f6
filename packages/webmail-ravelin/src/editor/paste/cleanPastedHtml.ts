import * as domUtils from '../../dom/domUtils.ts';
import { isRemovableNode } from '../core/contentHelpers.ts';
import { convertBlockSpacing } from '../dom/blockSpacing.ts';
import { replaceFontToSpan } from '../dom/fontElements.ts';
import { processLists } from '../dom/lists.ts';
import { processColGroups, processTables } from '../dom/tables.ts';
import type { Editor } from '../types.ts';
import {
  addDefaultTableBorder,
  cleanTableCellWhiteSpace,
  detectWordOrExcel,
  removeRedundantNode,
  setDefaultTableBorder,
} from './cleaning.ts';
import { cleanStyles } from './cleanStyles.ts';
import { mergeStyle } from './mergeStyle.ts';
import { writePasteHtmlInSteps } from './pasteFrame.ts';
import { removeAmbientStyles } from './removeAmbientStyles.ts';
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
  const metaTags = html.match(/<meta\b[^>]*>/gi) ?? [];
  const { isWord, isExcel } = detectWordOrExcel(
    new DOMParser().parseFromString(metaTags.join(''), 'text/html'),
  );
  const isFromOffice = isWord || isExcel;
  const body = yield* writePasteHtmlInSteps(iframe, html);
  const { defaultView: view, documentElement: root } = body.ownerDocument;
  // Styles can be read all the same, and a change of the whole document costs no layout.
  root.style.display = 'none';
  yield;

  const wordLists = takeWordLists(body);
  if (view) mergeStyle(view, undefined, isExcel ? addDefaultTableBorder : undefined);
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
  if (body.querySelector('colgroup')) {
    // The rest has to be measured.
    root.style.display = '';
    processColGroups(body);
    root.style.display = 'none';
  }
  yield;
  convertBlockSpacing(body, editor);
  processTables(body);
  processLists(body, editor);
  yield;
  removeAmbientStyles(body, editor);
  cleanStyles(body, isFromOffice);
  return body;
}
