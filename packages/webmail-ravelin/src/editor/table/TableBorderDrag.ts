/*
 * Lets the pointer drag a table border and writes the new cell sizes when the button is released.
 * Hovering and pressing both call `detectCursor` with this object as the state, and `startDrag`
 * then reads the direction from it. During the drag only a line moves, within limits computed at
 * the start; the table changes once, inside `recordChange`, by the distance that the line has
 * moved.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import * as domUtils from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import { recordChange } from './recordChange.ts';
import {
  type BorderDragState,
  CELL_MIN_WIDTH,
  detectCursor,
  getPermissionX,
  getPointer,
  setBodyCursor,
  showDragLine,
} from './tableBorders.ts';
import { openTable } from './tableCellCommands.ts';
import { getEditorTable } from './tableLookup.ts';
import { getAllCellsInTable, setCellSizes } from './tableOperations.ts';

type Cell = HTMLTableCellElement;

/** Columns and rows get another size when their borders are dragged. */
export class TableBorderDrag extends BaseObject implements EditorPlugin, BorderDragState {
  static override className = 'TableBorderDrag';

  declare __oDragTd: Cell | null;
  declare __sDragDirection: 'h' | 'v';
  /**
   * Set only while a drag runs, so it tells whether there is one and also cleans up after it.
   */
  declare private endDrag: (() => void) | null;

  initPlugin(editor: Editor): void {
    this.__oDragTd = null;
    this.__sDragDirection = 'h';
    this.endDrag = null;
    editor.on('mousemove', (evt) => {
      if (!this.endDrag && evt.buttons === 0) detectCursor(this, editor, evt);
    });
    editor.on('mousedown', (evt, event) => {
      if (evt.button !== 0 || !editor.isContentEditable()) return;
      const cell = detectCursor(this, editor, evt);
      if (!cell) return;
      evt.preventDefault();
      // The press is not one on a cell.
      event.stopImmediatePropagation();
      this.startDrag(editor, cell);
    });
  }

  override dispose(): void {
    this.endDrag?.();
    super.dispose();
  }

  private startDrag(editor: Editor, cell: Cell): void {
    const direction = this.__sDragDirection;
    const line = showDragLine(direction, cell, editor);
    const { left, top } = domHelper.getXY(line) ?? { left: 0, top: 0 };
    const minX = getPermissionX(cell, { pageX: 0, pageY: 0 }, editor) ?? left;
    const maxX = findMaxX(editor, cell);
    const minY = (domHelper.getXY(cell)?.top ?? 0) + 10;
    let moved = 0;

    const move = (evt: MouseEvent) => {
      evt.preventDefault();
      if (direction === 'h') {
        // The upper limit is applied last and wins if the two cross: with `minX` 120 and `maxX`
        // 100, x becomes 100.
        const x = Math.min(maxX, Math.max(minX, getPointer(evt).x));
        line.style.left = `${x}px`;
        moved = x - left;
      } else {
        const y = Math.max(minY, getPointer(evt).y);
        line.style.top = `${y}px`;
        moved = y - top;
      }
      // The button was released outside the window.
      if (evt.buttons === 0) this.endDrag?.();
    };
    const release = () => {
      // Cleanup comes first, so the line and the listeners go even if nothing is resized. A
      // distance that rounds to 0, such as 0.4, counts as no move.
      this.endDrag?.();
      if (Math.round(moved) === 0 || !cell.isConnected) return;
      recordChange(editor, () => {
        if (direction === 'h') moveColumnBorder(editor, cell, moved);
        else moveRowBorder(editor, cell, moved);
      });
    };
    const doc = editor.getDoc();
    doc.addEventListener('mousemove', move);
    doc.addEventListener('mouseup', release);
    this.endDrag = () => {
      this.endDrag = null;
      this.__oDragTd = null;
      doc.removeEventListener('mousemove', move);
      doc.removeEventListener('mouseup', release);
      line.remove();
      setBodyCursor(null, '', editor);
    };
  }
}

/** The next column keeps a part of its width, too. */
function findMaxX(editor: Editor, cell: Cell): number {
  const next = getEditorTable(cell, editor)?.getSameStartPosXCells(cell) ?? [];
  const ends = next.map((one) => (domHelper.getXY(one)?.left ?? 0) + one.offsetWidth);
  // The nearest right edge counts: of 300 and 340, it is 300. After the last column the list is
  // empty and `Math.min()` gives Infinity, so there is no right limit.
  return Math.min(...ends) - 20 - CELL_MIN_WIDTH;
}

/** Only the columns on both sides of the border change; after the last column, the table does. */
function moveColumnBorder(editor: Editor, cell: Cell, moved: number): void {
  const model = openTable(editor, { td: cell });
  if (!model) return;
  const { table } = model;
  const ending = model.getSameEndPosCells(cell, 'x');
  const starting = model.getSameStartPosXCells(cell);
  // An inner border leaves the table's width alone. At the last column, a table of 600 moved by 30
  // gets 630.
  const tableWidth = table.offsetWidth + (starting.length > 0 ? 0 : moved);
  const sizes = new Map<Cell, number>();
  const fixedColumns = new Set<number>();
  for (const other of getAllCellsInTable(table, ({ colSpan }) => colSpan === 1)) {
    // One cell with a width keeps its column as it is.
    const col = model.getCellInfo(other)?.colIndex ?? 0;
    // Only the first cell found in each column is recorded. All sizes are read before
    // `setCellSizes` writes, so no new width disturbs a later measurement.
    if (!fixedColumns.has(col)) sizes.set(other, getContentSize(other, 'width'));
    fixedColumns.add(col);
  }
  // Must follow the loop, to replace the unchanged widths that it recorded for these cells. Widths
  // of 100 and 80 moved by 30 become 130 and 50, and their sum stays 180.
  for (const other of ending) sizes.set(other, getContentSize(other, 'width') + moved);
  for (const other of starting) sizes.set(other, getContentSize(other, 'width') - moved);
  setCellSizes('width', sizes);
  table.setAttribute('width', String(Math.round(tableWidth)));
  // An inline width would override the attribute that was just set.
  table.style.width = '';
}

function moveRowBorder(editor: Editor, cell: Cell, moved: number): void {
  // Only the cells that end at this border change; rows below keep their sizes and shift. Without
  // a model the list is empty.
  const cells = openTable(editor, { td: cell })?.getSameEndPosCells(cell, 'y') ?? [];
  const sizes = cells.map((other) => [other, getContentSize(other, 'height') + moved] as const);
  setCellSizes('height', new Map(sizes));
}

/** Of borders that cells share, each has one half, so this can't be told from the outer size. */
function getContentSize(cell: Cell, name: 'width' | 'height'): number {
  // `parseFloat` drops the unit, so "80.6px" gives 81.
  return Math.round(Number.parseFloat(domUtils.getStyle(cell, name)));
}
