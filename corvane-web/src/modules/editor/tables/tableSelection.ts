/*
 * Translates between table cells in the DOM and the table selections of the editor, which use row
 * and column numbers in a grid. findTableCell gets from a node to its cell, and findGridPosition
 * from the cell to its numbers. The other functions use these to test, set or widen the selection.
 */
import { parseTableCells } from 'roosterjs-content-model-dom';
import type { IEditor } from 'roosterjs-content-model-types';

interface CellOptions {
  editor: IEditor;
  table: HTMLTableElement;
  cell: HTMLTableCellElement;
}

/**
 * A text node has no closest method, so the search starts at its parent. In nested tables the
 * innermost cell wins.
 */
export function findTableCell(node: Node) {
  const element = node instanceof Element ? node : node.parentElement;
  const cell = element?.closest<HTMLTableCellElement>('td, th');
  const table = cell?.closest('table');
  return cell && table ? { cell, table } : undefined;
}

/** Where a cell starts in the grid; a merged cell covers further positions. */
function findGridPosition(table: HTMLTableElement, cell: HTMLTableCellElement) {
  const grid = parseTableCells(table);
  const row = grid.findIndex((cells) => cells.includes(cell));
  // A cell missing from the grid gives row -1, for which there are no cells, so the column is
  // undefined and no position is returned.
  const column = grid[row]?.indexOf(cell);
  return column === undefined ? undefined : { row, column };
}

export function isTableCellInCurrentSelection({ editor, table, cell }: CellOptions): boolean {
  const selection = editor.getDOMSelection();
  // A caret inside the cell counts as intersecting it, so a right click there leaves the caret in
  // place.
  if (selection?.type === 'range') return selection.range.intersectsNode(cell);
  if (selection?.type !== 'table' || selection.table !== table) return false;
  const position = findGridPosition(table, cell);
  // A selection dragged backwards can have its first index above its last: from 3 to 1 still
  // contains 2.
  const isBetween = (value: number, a: number, b: number) =>
    value >= Math.min(a, b) && value <= Math.max(a, b);
  return (
    position !== undefined &&
    isBetween(position.row, selection.firstRow, selection.lastRow) &&
    isBetween(position.column, selection.firstColumn, selection.lastColumn)
  );
}

export function ensureTableCellSelection(options: CellOptions): void {
  if (isTableCellInCurrentSelection(options)) return;
  const range = options.editor.getDocument().createRange();
  range.selectNodeContents(options.cell);
  // Collapsing to the start puts the caret before the content of the cell.
  range.collapse(true);
  options.editor.setDOMSelection({ type: 'range', range, isReverted: false });
}

/** Turns a caret inside a cell into a selection of that cell, so that there is something to copy. */
export function selectCellForClipboard(editor: IEditor): void {
  const selection = editor.getDOMSelection();
  // A range that already covers something is left for the clipboard as it is.
  if (selection?.type !== 'range' || !selection.range.collapsed) return;
  const found = findTableCell(selection.range.startContainer);
  const position = found && findGridPosition(found.table, found.cell);
  if (!found || !position) return;
  editor.setDOMSelection({
    type: 'table',
    table: found.table,
    firstRow: position.row,
    lastRow: position.row,
    firstColumn: position.column,
    lastColumn: position.column,
  });
}

export function selectEntireTable(editor: IEditor, table: HTMLTableElement): void {
  const grid = parseTableCells(table);
  // Rows can differ in length, so the longest one counts. The leading 0 keeps an empty table from
  // giving minus infinity, and such a table is not selected.
  const columnCount = Math.max(0, ...grid.map((cells) => cells.length));
  if (columnCount === 0) return;
  editor.setDOMSelection({
    type: 'table',
    table,
    firstRow: 0,
    firstColumn: 0,
    lastRow: grid.length - 1,
    lastColumn: columnCount - 1,
  });
}
