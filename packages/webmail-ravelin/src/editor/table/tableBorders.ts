import { EDITING_MARK } from '../core/editingMarks.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor } from '../types.ts';
import { getEditorTable } from './tableLookup.ts';
import { isRightToLeft } from './tableOperations.ts';

type Cell = HTMLTableCellElement;

/** The border of a cell that the pointer is on: right, left, lower, upper, or none. */
export type BorderRelation = 'h' | 'h1' | 'v' | 'v1' | '';

export interface BorderDragState {
  /** The cell whose right or lower border the pointer is on. */
  __oDragTd: Cell | null;
  __sDragDirection: 'h' | 'v';
}

/** How near the pointer has to be, in pixels. */
export const CELL_BORDER_WIDTH = 5;
/** A column keeps these, and 20 more. */
export const CELL_MIN_WIDTH = 10;

export const DRAG_LINE_ID = 'zuv_table_drag_line';

/** Along the upper and left edge of a table, whole columns and rows are selected. */
const sideWidth = 8;

/** Events that come from another document carry the position in that of the editor. */
export interface PointerPosition {
  pageX: number;
  pageY: number;
  originalPageX?: number;
  originalPageY?: number;
}

export function getPointer(event: PointerPosition): { x: number; y: number } {
  return { x: event.originalPageX ?? event.pageX, y: event.originalPageY ?? event.pageY };
}

export function getRelation(cell: Cell, event: PointerPosition): BorderRelation {
  const position = domHelper.getXY(cell);
  if (!position) return '';
  const { x, y } = getPointer(event);
  const { width, height } = cell.getBoundingClientRect();
  if (position.left + width - x < CELL_BORDER_WIDTH) return 'h';
  if (x - position.left < CELL_BORDER_WIDTH) return 'h1';
  if (position.top + height - y < CELL_BORDER_WIDTH) return 'v';
  if (y - position.top < CELL_BORDER_WIDTH) return 'v1';
  return '';
}

/** Whether the pointer is at the upper or, without `isTop`, at the left edge of the table. */
export function inTableSide(
  table: HTMLTableElement,
  event: PointerPosition,
  relation: BorderRelation,
  isTop?: boolean | 0 | 1,
): boolean {
  const position = domHelper.getXY(table);
  if (!position) return false;
  const { x, y } = getPointer(event);
  if (!isTop) return relation === 'h1' && x - position.left < sideWidth;
  const captionHeight = table.caption?.offsetHeight ?? 0;
  return relation === 'v1' && y - position.top - captionHeight < sideWidth;
}

/** Returns whether the cursor is one for resizing. */
export function setBodyCursor(
  cell: Cell | null | undefined,
  relation: BorderRelation,
  editor: Editor,
): boolean {
  const cursors: Partial<Record<BorderRelation, string>> = { h: 'col-resize', v: 'row-resize' };
  const cursor = (cell && cursors[relation]) || 'text';
  const { style } = editor.getBody();
  if (style.cursor !== cursor) style.cursor = cursor;
  return cursor !== 'text';
}

/** Finds the border under the pointer. It belongs to the cell on its left, or above it. */
export function detectCursor(
  plugin: BorderDragState,
  editor: Editor,
  event: PointerPosition & { target: EventTarget | null },
): Cell | null {
  plugin.__oDragTd = null;
  const target = event.target as Node | null;
  const cell = domHelper.findParentByTagName(target, ['td', 'th'], true) as Cell | null;
  const table = cell?.closest('table');
  if (!cell || !table) {
    setBodyCursor(null, '', editor);
    return null;
  }
  const relation = getRelation(cell, event);
  if (inTableSide(table, event, relation, true) || inTableSide(table, event, relation)) return null;

  const direction = relation.startsWith('h') ? 'h' : 'v';
  const isOfNeighbour = relation.endsWith('1');
  const owner = isOfNeighbour ? findNeighbour(editor, table, cell, direction) : cell;
  if (owner && setBodyCursor(owner, relation && direction, editor)) {
    plugin.__oDragTd = owner;
    plugin.__sDragDirection = direction;
  } else {
    setBodyCursor(null, '', editor);
  }
  return plugin.__oDragTd;
}

/** The cell above or, with `h`, on the left. */
function findNeighbour(
  editor: Editor,
  table: HTMLTableElement,
  cell: Cell,
  direction: 'h' | 'v',
): Cell | null | undefined {
  const model = getEditorTable(table, editor);
  if (direction === 'v' || !isRightToLeft(table)) {
    return model?.getPreviewCell(cell, direction === 'v', true);
  }
  const range = model?.getRangeOf(cell);
  return range && model?.getCellAt(range.beginRowIndex, range.endColIndex + 1);
}

/** Where the line for a column's new border may be: its column keeps a part of its width. */
export function getPermissionX(
  cell: Cell,
  event: PointerPosition,
  editor: Editor,
): number | undefined {
  const model = getEditorTable(cell, editor);
  if (!model) return undefined;
  const [column = model.table] = model.getSameEndPosCells(cell, 'x');
  const left = domHelper.getXY(column)?.left ?? 0;
  return Math.max(getPointer(event).x, left + 20 + CELL_MIN_WIDTH);
}

export function showDragLine(relation: BorderRelation, cell: Cell, editor: Editor): HTMLElement {
  const line = editor.getDoc().createElement('div');
  line.id = DRAG_LINE_ID;
  line.setAttribute(EDITING_MARK, 'remove');
  editor.getBody().append(line);
  const { left = 0, top = 0 } = domHelper.getXY(cell) ?? {};
  const { width, height } = cell.getBoundingClientRect();
  if (relation === 'h') {
    line.style.cssText = `position: absolute; display: block; top: 0; left: ${left + width}px; width: 0; height: 10000px; border-left: 1px dotted #000000; cursor: col-resize`;
  } else if (relation === 'v') {
    line.style.cssText = `position: absolute; display: block; left: 0; top: ${top + height}px; height: 0; width: 10000px; overflow: hidden; border-top: 1px dotted #000000; cursor: row-resize`;
  }
  return line;
}
