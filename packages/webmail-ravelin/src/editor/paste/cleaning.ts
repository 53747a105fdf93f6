import * as domUtils from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import { applyTable, getAllCellsInTable, setBorder } from '../table/tableOperations.ts';

export interface OfficeOrigin {
  isWord: boolean;
  isExcel: boolean;
}

/** Office programs name themselves in a document's `meta` elements. */
export function detectWordOrExcel(document: Document): OfficeOrigin {
  const origin: OfficeOrigin = { isWord: false, isExcel: false };
  for (const meta of document.querySelectorAll('meta[content]')) {
    const content = meta.getAttribute('content') ?? '';
    if (/\bexcel\b/i.test(content)) origin.isExcel = true;
    else if (/\bword\b/i.test(content)) origin.isWord = true;
  }
  return origin;
}

/** A sheet's grid lines are not among its borders. */
const gridLines = { borderSize: 1, borderColor: '666666', cellSpacing: 0 };

export function setDefaultTableBorder(body: HTMLElement): void {
  for (const table of domUtils.find(body, '> table', true)) {
    applyTable(table as HTMLTableElement, gridLines);
  }
}

/** Adds the same borders to a style before it is written to thousands of cells. */
export function addDefaultTableBorder(element: HTMLElement, style: CSSStyleDeclaration): void {
  if (element.matches('body > table, body > table > * > tr > *')) setBorder(style, gridLines);
}

/** Removes style elements, comments and, from Office, the line breaks between the blocks. */
export function removeRedundantNode(body: HTMLElement, isFromOffice: boolean): void {
  for (const node of [...body.childNodes]) {
    const isRedundant = domHelper.isText(node)
      ? isFromOffice && domHelper.isUnseenWhitespace(node)
      : !domUtils.isElement(node);
    if (isRedundant) node.remove();
  }
  for (const style of domUtils.find(body, 'style', true)) style.remove();
}

/** Removes the white space at both ends of each cell. An empty cell gets a place for the caret. */
export function cleanTableCellWhiteSpace(body: HTMLElement): void {
  for (const table of domUtils.find(body, 'table', true)) {
    for (const cell of getAllCellsInTable(table as HTMLTableElement)) {
      trim(() => domHelper.findFirstDeepChild(cell), /^[ \t\r\n]+/);
      trim(() => domHelper.findLastDeepChild(cell), /[ \t\r\n]+$/);
      if (!cell.firstChild) cell.append(cell.ownerDocument.createElement('br'));
    }
  }
}

function trim(findText: () => Node | undefined, whitespace: RegExp): void {
  for (let node = findText(); domHelper.isText(node); node = findText()) {
    const trimmed = node.data.replace(whitespace, '');
    if (trimmed !== node.data) node.data = trimmed;
    if (trimmed) return;
    node.remove();
  }
}
