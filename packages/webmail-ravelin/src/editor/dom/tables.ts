import * as domUtils from '../../dom/domUtils.ts';
import { getAllCellsInTable } from '../table/tableOperations.ts';
import { EDITOR_WRAP_CLASS } from './constants.ts';
import { findParentByTagName } from './find.ts';

/** Turns header cells into ordinary ones, and lets the outer tables scroll sideways. */
export function processTables(container: HTMLElement): void {
  for (const cell of domUtils.find(container, 'th', true)) replaceHeaderCell(cell);
  for (const table of domUtils.find(container, 'table', true)) {
    const isWrapped = table.parentElement?.classList.contains(EDITOR_WRAP_CLASS);
    if (isWrapped || findParentByTagName(table, 'table')) continue;
    const wrapper = table.ownerDocument.createElement('div');
    wrapper.className = EDITOR_WRAP_CLASS;
    wrapper.style.cssText = 'overflow-y: hidden;overflow-x: auto';
    domUtils.wrap(table, wrapper);
  }
}

function replaceHeaderCell(header: HTMLElement): void {
  const cell = header.ownerDocument.createElement('td');
  const content = header.ownerDocument.createElement('div');
  domUtils.copyAttribute(header, cell);
  content.style.fontWeight = cell.style.fontWeight || 'bold';
  content.style.textAlign = cell.style.textAlign || 'center';
  cell.style.fontWeight = '';
  cell.style.textAlign = '';
  content.append(...header.childNodes);
  cell.append(content);
  header.replaceWith(cell);
}

export function removeTableWrappers(container: HTMLElement): void {
  for (const wrapper of domUtils.find(container, `.${EDITOR_WRAP_CLASS}`, true)) {
    domUtils.remove(wrapper, true);
  }
}

/** Replaces column groups by the widths that their cells have. The tables must be laid out. */
export function processColGroups(container: HTMLElement): void {
  // A change would lay out the tables anew, so everything is measured first.
  const tables = domUtils.find(container, 'table', true).flatMap((element) => {
    const table = element as HTMLTableElement;
    const group = domUtils.find(table, '> colgroup');
    const widths = group && (readWidths(table, group) ?? measureWidths(table));
    return group && widths ? [{ table, group, ...widths }] : [];
  });
  for (const { table, group, width, cellWidths } of tables) {
    const readLook = createLookReader();
    const looks = [...cellWidths].map(([cell, cellWidth]) => {
      return { cell, cellWidth, look: readLook(cell) };
    });
    for (const { cell, look, cellWidth } of looks) {
      if (cell.style.width) cell.style.width = '';
      cell.setAttribute('width', String(Math.max(0, Math.round(cellWidth - look.frameWidth))));
      if (look.color) cell.style.backgroundColor = look.color;
    }
    group.remove();
    table.setAttribute('width', String(Math.round(width)));
    table.style.tableLayout = '';
    table.style.width = '';
  }
}

interface TableWidths {
  width: number;
  /** With borders and padding. */
  cellWidths: ReadonlyMap<HTMLTableCellElement, number>;
}

function measureWidths(table: HTMLTableElement): TableWidths | undefined {
  const width = table.offsetWidth;
  if (width === 0) return undefined;
  const cells = getAllCellsInTable(table);
  return { width, cellWidths: new Map(cells.map((cell) => [cell, cell.offsetWidth])) };
}

/**
 * The widths that the column group sets, if it sets them all, as those of a spreadsheet do: to lay
 * out thousands of cells takes longer than everything else.
 */
function readWidths(table: HTMLTableElement, group: HTMLElement): TableWidths | undefined {
  const columns = [...group.children].flatMap((column) =>
    Array<number>((column as HTMLTableColElement).span).fill(readPixels(column as HTMLElement)),
  );
  const width = columns.reduce((sum, column) => sum + column, 0);
  const isComplete = columns.length > 0 && !columns.includes(Number.NaN);
  // In a table of another width, the columns have other widths, too.
  if (!isComplete || !(Math.abs(readPixels(table) - width) <= columns.length)) return undefined;

  const cellWidths = new Map<HTMLTableCellElement, number>();
  /** How many more rows the cells above reach down in each column. */
  const covered = columns.map(() => 0);
  for (const row of table.rows) {
    let column = 0;
    for (const cell of row.cells) {
      while ((covered[column] ?? 0) > 0) column += 1;
      const end = column + cell.colSpan;
      cellWidths.set(
        cell,
        columns.slice(column, end).reduce((sum, next) => sum + next, 0),
      );
      covered.fill(cell.rowSpan, column, end);
      column = end;
    }
    covered.forEach((rows, index) => {
      covered[index] = Math.max(0, rows - 1);
    });
  }
  return { width, cellWidths };
}

function readPixels(element: HTMLElement): number {
  const width = element.style.width || element.getAttribute('width') || '';
  const pixels = /^[\d.]+$/.test(width) ? width : domUtils.transUnitToPx(width);
  return /^[\d.]+(?:px)?$/.test(pixels) ? Number.parseFloat(pixels) : Number.NaN;
}

/** Reads borders, padding and background. Most cells of a table have the same few styles. */
function createLookReader() {
  const looks = new Map<string, { frameWidth: number; color: string }>();
  return (cell: HTMLElement) => {
    const key = ['style', 'class', 'bgcolor'].map((name) => cell.getAttribute(name)).join('\0');
    const known = looks.get(key);
    if (known) return known;
    const color = domUtils.getStyle(cell, 'background-color');
    const look = {
      frameWidth:
        domUtils.getBoxModel(cell, 'border', 1) + domUtils.getBoxModel(cell, 'padding', 1),
      // A cell without a background needs none.
      color: /^(?:transparent|rgba\(.*, 0\))$/.test(color) ? '' : color,
    };
    looks.set(key, look);
    return look;
  };
}
