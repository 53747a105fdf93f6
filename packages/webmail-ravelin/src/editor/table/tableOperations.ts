import * as domUtils from '../../dom/domUtils.ts';
import { formatColor } from '../../utils/colorUtils.ts';
import type { CellsRange, IndexTable } from './tableGrid.ts';

/** Pixels and a colour. What is missing or empty stays as it is. */
export interface CellSettings {
  width?: number | string | null;
  height?: number | string | null;
  backgroundColor?: string | null;
}

export interface TableSettings {
  borderSize?: number | string | null;
  borderColor?: string | null;
  cellSpacing?: number | string | null;
}

export interface InterlaceSettings {
  /** Of the second row, the fourth, and so on. */
  oddColor?: string | null;
  /** Of the first row, the third, and so on. */
  evenColor?: string | null;
}

export interface CellAlignment {
  align: string;
  valign: string;
}

/** Widens a range once by the cells that cross its edges. Repeat it until nothing changes. */
export function adjustSelectIndex(indexTable: IndexTable, range: CellsRange): CellsRange {
  const { endRowIndex, endColIndex } = range;
  const beginRow = indexTable[range.beginRowIndex] ?? [];
  const beginRowIndex = Math.min(
    range.beginRowIndex,
    ...beginRow.flatMap((info) => (info ? info.rowIndex : [])),
  );
  const rowReach = (indexTable[endRowIndex] ?? []).map((info) =>
    info ? info.rowSpan - (endRowIndex - info.rowIndex) : 1,
  );
  let { beginColIndex } = range;
  let colReach = 1;
  for (const slots of indexTable) {
    beginColIndex = Math.min(beginColIndex, slots[beginColIndex]?.colIndex ?? beginColIndex);
    const info = slots[endColIndex];
    if (info) colReach = Math.max(colReach, info.colSpan - (endColIndex - info.colIndex));
  }
  return {
    beginRowIndex: Math.max(0, beginRowIndex),
    beginColIndex: Math.max(0, beginColIndex),
    endRowIndex: Math.min(indexTable.length - 1, endRowIndex + Math.max(1, ...rowReach) - 1),
    endColIndex: Math.min(beginRow.length - 1, endColIndex + colReach - 1),
  };
}

/** Whether the first column is the one on the right, as in Arabic and Hebrew texts. */
export function isRightToLeft(table: HTMLTableElement): boolean {
  return domUtils.getStyle(table, 'direction') === 'rtl';
}

/** The table's own cells, without those of tables inside it. */
export function getAllCellsInTable(
  table: HTMLTableElement | null | undefined,
  test?: (cell: HTMLTableCellElement) => boolean,
): HTMLTableCellElement[] {
  const cells = [...(table?.rows ?? [])].flatMap((row) => [...row.cells]);
  return test ? cells.filter(test) : cells;
}

/** The table of which these are all cells. */
export function isAllCellsInTable(
  cells: readonly HTMLTableCellElement[] | null | undefined,
): HTMLTableElement | undefined {
  if (!cells || cells.some((cell) => cell.tagName !== 'TD')) return undefined;
  const table = cells[0]?.closest('table');
  if (!table) return undefined;
  const all = getAllCellsInTable(table);
  const given = new Set(cells);
  const isSame = all.length === cells.length && all.every((cell) => given.has(cell));
  return isSame ? table : undefined;
}

/** Cells that reach into a row from above don't count there. */
export function getTableMaxCols(table: HTMLTableElement): number {
  const counts = [...table.rows].map((row) =>
    [...row.cells].reduce((sum, cell) => sum + cell.colSpan, 0),
  );
  return Math.max(0, ...counts);
}

/** The alignment that all these cells have, or null. */
export function getTableCellAlignState(
  cells: HTMLTableCellElement | readonly HTMLTableCellElement[],
): CellAlignment | null {
  const [first, ...others] = [cells].flat().map((cell) => ({
    align: cell.getAttribute('align') ?? '',
    valign: cell.getAttribute('valign') ?? '',
  }));
  if (!first?.align || !first.valign) return null;
  const isSame = others.every(
    ({ align, valign }) => align === first.align && valign === first.valign,
  );
  return isSame ? first : null;
}

export function setCellBackgroundColor(cell: HTMLTableCellElement, color: string): void {
  cell.style.backgroundColor = formatColor(color);
  for (const element of domUtils.find(cell, '*', true)) element.style.backgroundColor = '';
}

export function applyCells(
  cells: readonly HTMLTableCellElement[] | null | undefined,
  settings: CellSettings | null | undefined,
): void {
  const width = toText(settings?.width);
  const height = toText(settings?.height);
  const backgroundColor = settings?.backgroundColor;
  if (!cells?.length || !(width || height || backgroundColor)) return;

  // A change lays out the table anew, so all cells are measured first.
  const withoutFrame = (pixels: string, isHorizontal: boolean) =>
    new Map(cells.map((cell) => [cell, Number(pixels) - measureFrame(cell, isHorizontal)]));
  const widths = width ? withoutFrame(width, true) : undefined;
  const heights = height ? withoutFrame(height, false) : undefined;
  if (widths) setCellSizes('width', widths);
  if (heights) setCellSizes('height', heights);
  if (backgroundColor) for (const cell of cells) setCellBackgroundColor(cell, backgroundColor);

  const table = width ? isAllCellsInTable(cells) : undefined;
  const colsNum = table ? getTableMaxCols(table) : 0;
  if (table && colsNum > 0) {
    table.setAttribute('width', String(Number.parseInt(width, 10) * colsNum));
    table.style.width = '';
  }
}

export function applyTable(
  table: HTMLTableElement | null | undefined,
  settings: TableSettings | null | undefined,
): void {
  if (!table || !settings) return;
  changeStyles([table, ...getAllCellsInTable(table)], (style) => setBorder(style, settings));
  if (toText(settings.borderSize)) table.removeAttribute('border');

  const cellSpacing = Number.parseInt(toText(settings.cellSpacing), 10);
  if (cellSpacing === 0) {
    table.style.borderCollapse = 'collapse';
    table.removeAttribute('cellspacing');
  } else if (!Number.isNaN(cellSpacing)) {
    table.style.borderCollapse = 'separate';
    table.setAttribute('cellspacing', String(cellSpacing));
  }
}

/** The borders of a table are those of its cells, too. */
export function setBorder(style: CSSStyleDeclaration, settings: TableSettings): void {
  if (settings.borderColor) style.borderColor = formatColor(settings.borderColor);
  const borderSize = toText(settings.borderSize);
  if (!borderSize) return;
  style.borderWidth = `${borderSize}px`;
  style.borderStyle = 'solid';
}

/** Many cells share the same few styles, each of which is changed once. */
function changeStyles(
  elements: readonly HTMLElement[],
  change: (style: CSSStyleDeclaration) => void,
): void {
  const changed = new Map<string, string>();
  for (const element of elements) {
    const before = element.getAttribute('style') ?? '';
    const after = changed.get(before);
    if (after === undefined) {
      change(element.style);
      changed.set(before, element.getAttribute('style') ?? '');
    } else if (after !== before) {
      element.setAttribute('style', after);
    }
  }
}

export function applyInterlace(
  table: HTMLTableElement | null | undefined,
  settings: InterlaceSettings | null | undefined,
): void {
  [...(table?.rows ?? [])].forEach((row, n) => {
    const color = n % 2 ? settings?.oddColor : settings?.evenColor;
    if (color) for (const cell of row.cells) setCellBackgroundColor(cell, color);
  });
}

function toText(value: number | string | null | undefined): string {
  return String(value ?? '');
}

/** Sets the sizes of the cells' content. That of a merged cell follows from the others. */
export function setCellSizes(
  name: 'width' | 'height',
  sizes: ReadonlyMap<HTMLTableCellElement, number>,
): void {
  for (const [cell, pixels] of sizes) {
    const span = name === 'width' ? cell.colSpan : cell.rowSpan;
    if (span > 1) cell.removeAttribute(name);
    else cell.setAttribute(name, String(Math.max(0, Math.trunc(pixels))));
    cell.style[name] = '';
  }
}

function measureFrame(cell: HTMLElement, isHorizontal: boolean): number {
  return (
    domUtils.getBoxModel(cell, 'border', isHorizontal) +
    domUtils.getBoxModel(cell, 'padding', isHorizontal)
  );
}
