import { BaseObject } from '../../class/BaseObject.ts';
import * as domUtils from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import {
  type CellInfo,
  type CellsRange,
  type IndexTable,
  includeWholeCells,
  listInfos,
  readTableGrid,
} from './tableGrid.ts';
import { adjustSelectIndex, getAllCellsInTable } from './tableOperations.ts';

type Cell = HTMLTableCellElement;

export interface EditorTableConfig {
  cfg_table: HTMLTableElement;
  /** The content of a new cell. */
  cfg_block_html: string;
}

declare global {
  interface HTMLTableElement {
    /** Of a table that the editor has worked on. */
    editorTable?: EditorTable | null;
  }
}

/** As a cell sets it. */
interface ColumnWidth {
  attribute: string | null;
  style: string;
}

/** A border of one pixel and a padding of eight on either side, as in new tables. */
const cellFrame = 18;

/**
 * A table as a grid of slots, each covered by exactly one cell, and the selected cells in it. The
 * grid is that of the latest `update`, with which every change ends. After a change, the selection
 * is what is left of the selected cells.
 */
export class EditorTable extends BaseObject {
  static override className = 'EditorTable';

  declare cfg_block_html: string;
  declare table: HTMLTableElement;
  declare rowsNum: number;
  declare colsNum: number;
  /** For each row and column, the cell that covers the slot. */
  declare indexTable: IndexTable;
  declare selectedTds: Cell[];
  /** The selected rectangle. */
  declare cellsRange: CellsRange | null;
  declare private infos: Map<Cell, CellInfo>;

  constructor(config: EditorTableConfig) {
    super(config);
  }

  override initialize(config: EditorTableConfig): void {
    super.initialize(config);
    this.table = config.cfg_table;
    this.selectedTds = [];
    this.cellsRange = null;
    this.update();
  }

  override dispose(): void {
    this.clearSelected();
    super.dispose();
  }

  /** Reads the grid from the table. */
  update(): void {
    const { indexTable, infos } = readTableGrid(this.table);
    this.indexTable = indexTable;
    this.infos = infos;
    this.rowsNum = indexTable.length;
    this.colsNum = Math.max(0, ...indexTable.map((slots) => slots.length));
    if (!this.cellsRange) return;
    const [first, ...others] = this.selectedTds.filter((cell) => infos.has(cell));
    const range = first && this.getCellsRange(first, ...others);
    if (!range) this.clearSelected();
    else if (!isSameRange(range, this.cellsRange)) this.setSelected(range);
  }

  /**
   * Reads the grid and completes the table: afterwards every slot has exactly one cell, and no span
   * is longer than what is there. Commands call it before they change anything.
   */
  repair(): void {
    this.update();
    for (const [other, { rowSpan, colSpan }] of this.infos) {
      if (other.rowSpan !== rowSpan) other.rowSpan = rowSpan;
      if (other.colSpan !== colSpan) other.colSpan = colSpan;
    }
    let isComplete = true;
    [...this.table.rows].forEach((row, rowIndex) => {
      const slots = this.indexTable[rowIndex] ?? [];
      const missing = this.colsNum - slots.filter(Boolean).length;
      if (missing === 0) return;
      isComplete = false;
      // Browsers don't show a row without cells.
      if (missing === this.colsNum) {
        row.remove();
        return;
      }
      const model = row.cells[row.cells.length - 1] ?? this.infos.keys().next().value;
      for (let n = 0; n < missing && model; n += 1) row.append(this.createCellLike(model));
    });
    if (!isComplete) this.update();
  }

  // Reading

  /** The rows that the cells claim, even if the table has fewer. */
  getMaxRows(): number {
    const ends = [...this.table.rows].map((row, n) => {
      return n + Math.max(1, ...[...row.cells].map((cell) => cell.rowSpan));
    });
    return Math.max(1, ...ends);
  }

  getMaxCols(): number {
    const rows = [...this.table.rows];
    const carried = rows.map(() => 0);
    const totals = rows.map((row, n) => {
      let total = carried[n] ?? 0;
      for (const { colSpan, rowSpan } of row.cells) {
        total += colSpan;
        const end = Math.min(rows.length, n + rowSpan);
        for (let below = n + 1; below < end; below += 1) {
          carried[below] = (carried[below] ?? 0) + colSpan;
        }
      }
      return total;
    });
    return Math.max(0, ...totals);
  }

  getCellInfo(cell: Cell | null | undefined): CellInfo | undefined {
    return cell ? this.infos.get(cell) : undefined;
  }

  /** The slots that a cell covers. */
  getRangeOf(cell: Cell | null | undefined): CellsRange | undefined {
    const info = this.getCellInfo(cell);
    return (
      info && {
        beginRowIndex: info.rowIndex,
        beginColIndex: info.colIndex,
        endRowIndex: info.rowIndex + info.rowSpan - 1,
        endColIndex: info.colIndex + info.colSpan - 1,
      }
    );
  }

  /** `cellIndex` is the position among the cells of the row. */
  getCell(rowIndex: number, cellIndex: number): Cell | undefined {
    return this.table.rows[rowIndex]?.cells[cellIndex];
  }

  /** The cell that covers a slot. */
  getCellAt(rowIndex: number, colIndex: number): Cell | undefined {
    const info = this.indexTable[rowIndex]?.[colIndex];
    return info && this.getCell(info.rowIndex, info.cellIndex);
  }

  /** How many columns left of `colIndex` are not cells of this row, but parts of merged ones. */
  getPreviewMergedCellsNum(rowIndex: number, colIndex: number): number {
    let merged = 0;
    let col = 0;
    while (col < colIndex) {
      const info = this.indexTable[rowIndex]?.[col];
      const span = info?.colSpan ?? 1;
      merged += info?.rowIndex === rowIndex ? span - 1 : span;
      col += span;
    }
    return merged;
  }

  /** The neighbour of the cell or, if cells are selected, of the selection. Null at the edge. */
  getHSideCell(cell: Cell, isRight: boolean | 0 | 1): Cell | null | undefined {
    const range = this.cellsRange ?? this.getRangeOf(cell);
    if (!range) return undefined;
    const col = isRight ? range.endColIndex + 1 : range.beginColIndex - 1;
    return col < 0 || col >= this.colsNum ? null : this.getCellAt(range.beginRowIndex, col);
  }

  /** With `ignoreRange`, the neighbour of the cell even if cells are selected. */
  getVSideCell(
    cell: Cell,
    isBelow: boolean | 0 | 1,
    ignoreRange?: boolean | 0 | 1,
  ): Cell | null | undefined {
    const ownRange = this.getRangeOf(cell);
    const range = (!ignoreRange && this.cellsRange) || ownRange;
    if (!range) return undefined;
    if (!isBelow && ownRange?.beginRowIndex === 0) return null;
    const row = isBelow ? range.endRowIndex + 1 : range.beginRowIndex - 1;
    return row >= this.rowsNum ? null : this.getCellAt(row, range.beginColIndex);
  }

  /** The cell on the other side of the left or the upper border. */
  getPreviewCell(
    cell: Cell,
    isTop: boolean | 0 | 1,
    ignoreRange?: boolean | 0 | 1,
  ): Cell | null | undefined {
    const range = (!ignoreRange && this.cellsRange) || this.getRangeOf(cell);
    if (!range) return undefined;
    const { beginRowIndex, beginColIndex } = range;
    if ((isTop ? beginRowIndex : beginColIndex) === 0) return null;
    return isTop
      ? this.getCellAt(beginRowIndex - 1, beginColIndex)
      : this.getCellAt(beginRowIndex, beginColIndex - 1);
  }

  /**
   * The cells that end where this one does: for the axis `x` those of one column with the same
   * right edge, otherwise those of one row with the same lower edge.
   */
  getSameEndPosCells(cell: Cell, axis: string): Cell[] {
    const isX = axis.toLowerCase() === 'x';
    const edgeOf = (other: Cell) => {
      const { right, bottom } = other.getBoundingClientRect();
      return Math.round(isX ? right : bottom);
    };
    const edge = edgeOf(cell);
    return [...this.table.rows].flatMap((row) => {
      const ending = [...row.cells].filter((other) => edgeOf(other) === edge);
      return ending.filter((other) => (isX ? other.colSpan : other.rowSpan) === 1);
    });
  }

  /** The cells of one column that begin at the right edge of this one. */
  getSameStartPosXCells(cell: Cell): Cell[] {
    const edge = Math.round(cell.getBoundingClientRect().right);
    return getAllCellsInTable(
      this.table,
      (other) => other.colSpan === 1 && Math.round(other.getBoundingClientRect().left) === edge,
    );
  }

  /** Null when the range cuts a merged cell. Also clears the selection. */
  getCells(range: CellsRange): Cell[] | null {
    this.clearSelected();
    const infos = [...listInfos(this.indexTable, range)];
    const isWhole = infos.every(
      (info) =>
        info.rowIndex >= range.beginRowIndex &&
        info.colIndex >= range.beginColIndex &&
        info.rowIndex + info.rowSpan - 1 <= range.endRowIndex &&
        info.colIndex + info.colSpan - 1 <= range.endColIndex,
    );
    if (!isWhole) return null;
    return infos.flatMap((info) => this.getCell(info.rowIndex, info.cellIndex) ?? []);
  }

  // The selection

  hasSelected(): boolean {
    return this.selectedTds.length > 0;
  }

  isAllSelected(): boolean {
    return getAllCellsInTable(this.table).every((cell) =>
      cell.classList.contains(domHelper.EDITOR_ITEM_SELECT_CLASS),
    );
  }

  /** The smallest rectangle around these cells that cuts no cell. */
  getCellsRange(...cells: [Cell, ...Cell[]]): CellsRange {
    const ranges = cells.flatMap((cell) => this.getRangeOf(cell) ?? []);
    return includeWholeCells(this.indexTable, {
      beginRowIndex: Math.min(...ranges.map((range) => range.beginRowIndex)),
      beginColIndex: Math.min(...ranges.map((range) => range.beginColIndex)),
      endRowIndex: Math.max(...ranges.map((range) => range.endRowIndex)),
      endColIndex: Math.max(...ranges.map((range) => range.endColIndex)),
    });
  }

  setSelected(range: CellsRange): void {
    const cells = this.getCells(range);
    if (!cells?.length) return;
    this.selectedTds = cells;
    this.cellsRange = { ...range };
    for (const cell of cells) cell.classList.add(domHelper.EDITOR_ITEM_SELECT_CLASS);
  }

  clearSelected(): void {
    for (const cell of this.selectedTds) unmark(cell);
    this.selectedTds = [];
    this.cellsRange = null;
  }

  selectAll(): void {
    this.selectRows({ beginRowIndex: 0, endRowIndex: this.rowsNum - 1 });
  }

  /** Selects rows from edge to edge, and those that merged cells join to them. */
  selectRows(range: Partial<CellsRange>): void {
    this.selectWhole(range);
  }

  selectColumns(range: Partial<CellsRange>): void {
    this.selectWhole(range);
  }

  // Merging

  /** Adds the source's content to that of the target. */
  moveContent(target: Cell, source: Cell): void {
    if (isEmptyCell(source)) return;
    if (isEmptyCell(target)) {
      target.replaceChildren(...[...source.childNodes].map((node) => node.cloneNode(true)));
      return;
    }
    breakLine(target);
    domUtils.moveChild(source, target);
  }

  mergeRight(cell: Cell): void {
    const info = this.getCellInfo(cell);
    const neighbour = info && this.getCellAt(info.rowIndex, info.colIndex + info.colSpan);
    const neighbourInfo = this.getCellInfo(neighbour);
    if (!neighbour || !neighbourInfo) return;
    const widths = this.readColumnWidths([cell, neighbour]);
    cell.colSpan = info.colSpan + neighbourInfo.colSpan;
    cell.removeAttribute('width');
    this.moveContent(cell, neighbour);
    this.deleteCell(neighbour);
    this.update();
    this.keepColumnWidths(widths);
  }

  mergeDown(cell: Cell): void {
    const info = this.getCellInfo(cell);
    const neighbour = info && this.getCellAt(info.rowIndex + info.rowSpan, info.colIndex);
    const neighbourInfo = this.getCellInfo(neighbour);
    if (!info || !neighbour || !neighbourInfo) return;
    const widths = this.readColumnWidths([cell, neighbour]);
    this.joinSections(info.rowIndex, neighbourInfo.rowIndex);
    cell.rowSpan = info.rowSpan + neighbourInfo.rowSpan;
    cell.removeAttribute('height');
    this.moveContent(cell, neighbour);
    this.deleteCell(neighbour);
    this.update();
    this.keepColumnWidths(widths);
  }

  /**
   * Merges the selected cells, but not the heading above them. Returns the merged cell, or nothing
   * if there is nothing to merge.
   */
  mergeRange(): Cell | undefined {
    const range = this.cellsRange && this.withoutHeaderRows(this.cellsRange);
    const cells = range && this.getCells(range);
    const [target, ...others] = cells ?? [];
    if (!range || !target) return undefined;
    const widths = this.readColumnWidths(cells ?? []);
    const width = widths.size > 0 ? this.measureMerged(range, target) : 0;
    this.joinSections(range.beginRowIndex, range.endRowIndex);
    let isEmpty = isEmptyCell(target);
    for (const cell of others) {
      if (!isEmptyCell(cell)) {
        if (isEmpty) target.replaceChildren();
        else breakLine(target);
        domUtils.moveChild(cell, target);
        isEmpty = 0;
      }
      this.deleteCell(cell);
    }

    target.rowSpan = range.endRowIndex - range.beginRowIndex + 1;
    target.colSpan = range.endColIndex - range.beginColIndex + 1;
    if (target.rowSpan > 1) target.removeAttribute('height');
    if (target.colSpan > 1) target.removeAttribute('width');
    // Rows and columns that only this cell covers would have no size of their own.
    if (target.colSpan === this.colsNum && target.rowSpan > 1) {
      const rows = [...this.table.rows].slice(range.beginRowIndex + 1, range.endRowIndex + 1);
      for (const row of rows) row.remove();
      target.rowSpan = 1;
    }
    if (target.rowSpan === this.table.rows.length) {
      for (let n = 1; n < target.colSpan; n += 1) {
        deleteColElement(this.table, range.beginColIndex + 1);
      }
      if (target.colSpan > 1 && width > 0) target.setAttribute('width', String(width));
      target.colSpan = 1;
    }
    trimSpans(target);
    const { colsNum } = this;
    this.update();
    if (this.colsNum === colsNum) this.keepColumnWidths(widths);
    return target;
  }

  // Inserting and deleting

  /** The new cells look like the source. Cells that reach beyond the new row grow by it. */
  insertRow(rowIndex: number, source: Cell): HTMLTableRowElement {
    const index = Math.max(0, Math.min(rowIndex, this.rowsNum));
    const slots = this.indexTable[index] ?? [];
    const crossing = [...new Set(slots)].filter((info) => info && info.rowIndex < index);
    for (const info of crossing) {
      const cell = info && this.getCell(info.rowIndex, info.cellIndex);
      if (cell) cell.rowSpan = info.rowSpan + 1;
    }
    const row = this.table.insertRow(index);
    const passed = crossing.reduce((sum, info) => sum + (info?.colSpan ?? 0), 0);
    for (let n = passed; n < this.colsNum; n += 1) row.append(this.createCellLike(source));
    this.update();
    return row;
  }

  /** Cells that reach beyond the new column grow by it. */
  insertCol(colIndex: number, source: Cell): void {
    const index = Math.max(0, Math.min(colIndex, this.colsNum));
    const crossing = new Set<Cell>();
    const places: [HTMLTableRowElement, Cell | undefined][] = [];
    [...this.table.rows].forEach((row, rowIndex) => {
      const info = this.indexTable[rowIndex]?.[index];
      if (info && info.colIndex < index) {
        const cell = this.getCell(info.rowIndex, info.cellIndex);
        if (cell) crossing.add(cell);
      } else {
        const position = index - this.getPreviewMergedCellsNum(rowIndex, index);
        places.push([row, row.cells[position]]);
      }
    });
    for (const cell of crossing) cell.colSpan += 1;
    for (const [row, next] of places) row.insertBefore(this.createCellLike(source), next ?? null);
    insertColElement(this.table, index);
    this.update();
  }

  /** The content of a cell goes with its first row. */
  deleteRow(rowIndex: number): void {
    const row = this.table.rows[rowIndex];
    if (!row) return;
    const nextRow = this.table.rows[rowIndex + 1];
    const widths = this.readColumnWidths(row.cells);
    const carriedDown: [Cell, Cell | undefined][] = [];
    for (const info of new Set(this.indexTable[rowIndex])) {
      const cell = info && this.getCell(info.rowIndex, info.cellIndex);
      if (!cell || info.rowSpan === 1) continue;
      if (info.rowIndex < rowIndex) {
        cell.rowSpan = info.rowSpan - 1;
        trimSpans(cell);
      } else {
        const rest = cloneCell(cell);
        for (const name of ['id', 'height']) rest.removeAttribute(name);
        this.setCellContent(rest);
        rest.rowSpan = info.rowSpan - 1;
        const position = info.colIndex - this.getPreviewMergedCellsNum(rowIndex + 1, info.colIndex);
        carriedDown.push([rest, nextRow?.cells[position]]);
      }
    }
    for (const [cell, next] of carriedDown) {
      trimSpans(cell);
      nextRow?.insertBefore(cell, next ?? null);
    }
    row.remove();
    this.update();
    this.keepColumnWidths(widths);
  }

  deleteCol(colIndex: number): void {
    const width = this.table.getAttribute('width') ?? '';
    const infos = new Set(this.indexTable.map((slots) => slots[colIndex]));
    const cells = [...infos].flatMap((info) => {
      return (info && this.getCell(info.rowIndex, info.cellIndex)) ?? [];
    });
    const [first] = cells;
    if (!first) return;
    const colWidth = Math.trunc(first.offsetWidth / first.colSpan);
    for (const cell of cells) {
      if (cell.colSpan > 1) {
        cell.colSpan -= 1;
        trimSpans(cell);
        // It was that of more columns. The other rows know how wide the rest is.
        cell.removeAttribute('width');
        cell.style.width = '';
      } else {
        this.deleteCell(cell);
      }
    }
    if (/^\d+$/.test(width)) {
      this.table.setAttribute('width', String(Math.max(0, Number(width) - colWidth)));
    }
    deleteColElement(this.table, colIndex);
    this.update();
  }

  deleteCell(cell: Cell, _rowIndex?: number): void {
    unmark(cell);
    cell.remove();
  }

  // Splitting

  /** Returns the resulting cells, from left to right. */
  splitToCols(cell: Cell): Cell[] {
    const info = this.getCellInfo(cell);
    if (!info) return [];
    const width = Math.round(cell.offsetWidth / info.colSpan) - cellFrame;
    cell.colSpan = 1;
    cell.style.width = '';
    if (width > 0) cell.setAttribute('width', String(width));
    const added = Array.from({ length: info.colSpan - 1 }, () => {
      const part = this.createPart(cell, cell.tagName === 'TH' ? 'th' : 'td');
      part.rowSpan = cell.rowSpan;
      if (width > 0 && part.tagName === 'TD') part.setAttribute('width', String(width));
      return part;
    });
    cell.after(...added);
    for (const part of [cell, ...added]) trimSpans(part);
    this.update();
    return [cell, ...added];
  }

  /** Returns the resulting cells, from top to bottom. */
  splitToRows(cell: Cell): Cell[] {
    const info = this.getCellInfo(cell);
    if (!info) return [];
    cell.rowSpan = 1;
    cell.style.height = '';
    cell.removeAttribute('height');
    const { rowIndex, colIndex } = info;
    const rows = [...this.table.rows].slice(rowIndex + 1, rowIndex + info.rowSpan);
    const added = rows.map((row, n) => {
      const part = this.createPart(cell, 'td');
      part.colSpan = cell.colSpan;
      const merged = this.getPreviewMergedCellsNum(rowIndex + 1 + n, colIndex);
      row.insertBefore(part, row.cells[colIndex - merged] ?? null);
      return part;
    });
    for (const part of [cell, ...added]) trimSpans(part);
    this.update();
    return [cell, ...added];
  }

  /** Makes room for a column of this width if there is some, or else all cells equally wide. */
  updateWidth(width: number, sizes: { tdBorder?: number; tdPadding?: number } = {}): void {
    const { tdBorder = 1, tdPadding = 8 } = sizes;
    const tableWidth = domUtils.getWidth(this.table) - 2 * tdPadding - tdBorder + width;
    if (tableWidth < this.table.ownerDocument.body.offsetWidth) {
      this.table.setAttribute('width', String(tableWidth));
    } else {
      for (const cell of getAllCellsInTable(this.table)) cell.setAttribute('width', String(width));
    }
  }

  /** Replaces the content with an empty line. */
  setCellContent(cell: Cell): void {
    cell.innerHTML = this.cfg_block_html;
  }

  /** The content's width of what becomes one cell, which also gets the space between the others. */
  private measureMerged(range: CellsRange, target: Cell): number {
    const last = this.getCellAt(range.beginRowIndex, range.endColIndex) ?? target;
    const [one, other] = [target, last].map((cell) => cell.getBoundingClientRect());
    if (!one || !other) return 0;
    const whole = Math.max(one.right, other.right) - Math.min(one.left, other.left);
    return Math.round(domUtils.getWidth(target) + whole - one.width);
  }

  /** What these cells say about the widths of their columns. */
  private readColumnWidths(cells: Iterable<Cell>): ReadonlyMap<number, ColumnWidth> {
    const widths = new Map<number, ColumnWidth>();
    for (const cell of cells) {
      const info = this.getCellInfo(cell);
      if (info?.colSpan !== 1 || widths.has(info.colIndex)) continue;
      const width = { attribute: cell.getAttribute('width'), style: cell.style.width };
      if (width.attribute || width.style) widths.set(info.colIndex, width);
    }
    return widths;
  }

  /** New rows say nothing about widths: without this, a table could lose them with its first row. */
  private keepColumnWidths(widths: ReadonlyMap<number, ColumnWidth>): void {
    for (const [colIndex, { attribute, style }] of widths) {
      let heir: Cell | undefined;
      for (let rowIndex = 0; rowIndex < this.rowsNum; rowIndex += 1) {
        const cell = this.getCellAt(rowIndex, colIndex);
        if (cell?.colSpan !== 1) continue;
        heir ??= cell;
        if (!cell.getAttribute('width') && !cell.style.width) continue;
        heir = undefined;
        break;
      }
      if (heir && attribute) heir.setAttribute('width', attribute);
      if (heir && style) heir.style.width = style;
    }
  }

  private selectWhole(given: Partial<CellsRange>): void {
    let range: CellsRange = {
      beginRowIndex: 0,
      beginColIndex: 0,
      endRowIndex: this.rowsNum - 1,
      endColIndex: this.colsNum - 1,
      ...given,
    };
    for (;;) {
      const wider = adjustSelectIndex(this.indexTable, range);
      if (isSameRange(range, wider)) break;
      range = wider;
    }
    this.setSelected(range);
  }

  /** Without its first rows, as long as they hold nothing but header cells. */
  private withoutHeaderRows(range: CellsRange): CellsRange {
    let { beginRowIndex } = range;
    const isHeaderRow = (rowIndex: number) =>
      [...listInfos(this.indexTable, { ...range, beginRowIndex: rowIndex, endRowIndex: rowIndex })]
        .map((info) => this.getCell(info.rowIndex, info.cellIndex))
        .every((cell) => cell?.tagName === 'TH');
    while (beginRowIndex <= range.endRowIndex && isHeaderRow(beginRowIndex)) beginRowIndex += 1;
    return beginRowIndex > range.endRowIndex ? range : { ...range, beginRowIndex };
  }

  /** An empty cell of one slot with the source's look. */
  private createCellLike(source: Cell): Cell {
    const cell = cloneCell(source, true);
    for (const name of ['id', 'valign', 'width', 'height']) cell.removeAttribute(name);
    cell.style.width = '';
    cell.style.height = '';
    if (cell.getAttribute('style') === '') cell.removeAttribute('style');
    this.setCellContent(cell);
    return cell;
  }

  /** An empty cell for the part of a cell that is being split. */
  private createPart(cell: Cell, tagName: 'td' | 'th'): Cell {
    const part = cell.ownerDocument.createElement(tagName);
    this.setCellContent(part);
    const names = tagName === 'th' ? ['valign'] : ['valign', 'align', 'style'];
    for (const name of names) {
      const value = cell.getAttribute(name);
      if (value) part.setAttribute(name, value);
    }
    return part;
  }

  /** Row spans end with their section, so a cell in two of them needs them to be one. */
  private joinSections(firstRow: number, lastRow: number): void {
    const rows = [...this.table.rows].slice(firstRow, lastRow + 1);
    const sections = [...new Set(rows.map((row) => row.parentElement))].filter((one) => !!one);
    const target = sections.find((section) => section.tagName === 'TBODY') ?? sections[0];
    if (!target) return;
    const index = sections.indexOf(target);
    target.prepend(...sections.slice(0, index).flatMap((section) => [...section.children]));
    target.append(...sections.slice(index + 1).flatMap((section) => [...section.children]));
    for (const section of sections) if (section !== target) section.remove();
  }
}

const blanks = new RegExp(`[\\s${domHelper.fillChar}]`, 'g');

/** 1 for a cell without text, pictures and the like. */
export function isEmptyCell(cell: Cell): 0 | 1 {
  return domHelper.isEmptyBlock(cell, blanks);
}

/** What is added to the cell then begins in a line of its own. */
function breakLine(cell: Cell): void {
  let last = cell.lastChild;
  while (last && domHelper.isWhitespace(last)) last = last.previousSibling;
  if (domHelper.isBlockElm(last) || domHelper.isBr(last)) return;
  cell.append(cell.ownerDocument.createElement('br'));
}

/** A copy that is not selected. With `ignoreMerge`, it has one slot. */
export function cloneCell(cell: Cell, ignoreMerge?: boolean | 0 | 1): Cell;
export function cloneCell(
  cell: Cell | null | undefined,
  ignoreMerge?: boolean | 0 | 1,
): Cell | undefined;
export function cloneCell(
  cell: Cell | null | undefined,
  ignoreMerge?: boolean | 0 | 1,
): Cell | undefined {
  if (!cell) return undefined;
  const copy = cell.cloneNode(true) as Cell;
  unmark(copy);
  if (ignoreMerge) {
    copy.removeAttribute('rowspan');
    copy.removeAttribute('colspan');
  }
  return copy;
}

function isSameRange(one: CellsRange, other: CellsRange): boolean {
  return (
    one.beginRowIndex === other.beginRowIndex &&
    one.beginColIndex === other.beginColIndex &&
    one.endRowIndex === other.endRowIndex &&
    one.endColIndex === other.endColIndex
  );
}

function unmark(cell: Cell): void {
  cell.classList.remove(domHelper.EDITOR_ITEM_SELECT_CLASS);
  if (!cell.className) cell.removeAttribute('class');
}

function trimSpans(cell: Cell): void {
  if (cell.rowSpan === 1) cell.removeAttribute('rowspan');
  if (cell.colSpan === 1) cell.removeAttribute('colspan');
}

/** The `col` element of a column, and how many columns of it come before. */
function findColElement(table: HTMLTableElement, colIndex: number) {
  let before = colIndex;
  for (const col of domUtils.find(table, ':scope > colgroup > col', true)) {
    const { span } = col as HTMLTableColElement;
    if (before < span) return { col: col as HTMLTableColElement, before };
    before -= span;
  }
  return undefined;
}

function insertColElement(table: HTMLTableElement, colIndex: number): void {
  const { col, before } = findColElement(table, colIndex) ?? {};
  if (!col) return;
  if (before) col.span += 1;
  else col.before(table.ownerDocument.createElement('col'));
}

function deleteColElement(table: HTMLTableElement, colIndex: number): void {
  const { col } = findColElement(table, colIndex) ?? {};
  if (!col) return;
  if (col.span > 1) col.span -= 1;
  else col.remove();
}
