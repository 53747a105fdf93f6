/*
 * Defines the editor commands that insert columns and merge or split cells. A state of 0 means
 * that a command can be used, and -1 that it can't. The commands for a single cell look it up
 * through `findSingleCell`, which refuses while cells are selected, whereas `mergecells` needs
 * such a selection. Running a command looks up its cell again rather than relying on an earlier
 * state, so without a fitting cell the table isn't changed.
 */
import { setEndCursorNode } from '../dom/caret.ts';
import type { Editor, EditorCommand } from '../types.ts';
import type { EditorTable } from './EditorTable.ts';
import { finishChange, insertBeside, openTable } from './tableCellCommands.ts';
import type { CellsRange } from './tableGrid.ts';
import { getEditorTable, getEditorTableBySelected, getTableItemsByRange } from './tableLookup.ts';
import { isRightToLeft } from './tableOperations.ts';

type Cell = HTMLTableCellElement;

/** The commands that act on the cell at the caret, or on the selected cells around it. */
export const tableStructureCommands: Record<string, EditorCommand> = {
  insertcolleft: {
    queryCommandState: stateInCell,
    execCommand() {
      insertColumns(this, true);
    },
  },

  insertcolright: {
    queryCommandState: stateInCell,
    execCommand() {
      insertColumns(this, false);
    },
  },

  mergeright: {
    queryCommandState() {
      return findMergeable(this, false) ? 0 : -1;
    },
    execCommand() {
      const found = findMergeable(this, false);
      changeCell(found, (model, cell) => model.mergeRight(cell));
      // In a table from right to left, the neighbour has taken in the cell with the caret.
      const range = this.selection.getRange();
      // From left to right, the cell with the caret is the one that remains, so the caret needs no
      // move.
      if (found && !found.cell.contains(range.startContainer)) setEndCursorNode(found.cell, range);
    },
  },

  mergedown: {
    queryCommandState() {
      return findMergeable(this, true) ? 0 : -1;
    },
    execCommand() {
      changeCell(findMergeable(this, true), (model, cell) => model.mergeDown(cell));
    },
  },

  mergecells: {
    queryCommandState() {
      const selected = getEditorTableBySelected(this)?.selectedTds.length ?? 0;
      return selected > 1 ? 0 : -1;
    },
    execCommand() {
      const model = getEditorTableBySelected(this);
      if (!model) return;
      // The model is repaired before the merge, as in `changeCell`. The caret moves only if the
      // merge gives back a cell.
      model.repair();
      const range = this.selection.getRange();
      const cell = model.mergeRange();
      finishChange(this, model);
      if (cell) setEndCursorNode(cell, range);
    },
  },

  splittocols: {
    queryCommandState: stateInMergedCell,
    execCommand() {
      changeCell(findMerged(this), (model, cell) => model.splitToCols(cell));
    },
  },

  splittorows: {
    queryCommandState: stateInMergedCell,
    execCommand() {
      changeCell(findMerged(this), (model, cell) => model.splitToRows(cell));
    },
  },

  splittocells: {
    queryCommandState: stateInMergedCell,
    execCommand() {
      changeCell(findMerged(this), (model, cell) => {
        // Rows come first: a cell over 2 rows and 3 columns is split by rows, then each part that
        // this returns is split by columns.
        for (const part of model.splitToRows(cell)) model.splitToCols(part);
      });
    },
  },
};

interface CellOfTable {
  model: EditorTable;
  cell: Cell;
}

function changeCell(
  found: CellOfTable | undefined,
  change: (model: EditorTable, cell: Cell) => void,
): void {
  if (!found) return;
  found.model.repair();
  change(found.model, found.cell);
}

function stateInCell(this: Editor): number {
  return getTableItemsByRange(this).cell ? 0 : -1;
}

function stateInMergedCell(this: Editor): number {
  return findMerged(this) ? 0 : -1;
}

/** The cell at the caret, unless cells are selected. */
function findSingleCell(editor: Editor): CellOfTable | undefined {
  const { cell } = getTableItemsByRange(editor);
  const model = getEditorTable(cell, editor);
  if (!cell || !model || model.hasSelected()) return undefined;
  // The text can have changed in other ways since.
  model.update();
  return { model, cell };
}

function findMerged(editor: Editor): CellOfTable | undefined {
  const found = findSingleCell(editor);
  const info = found?.model.getCellInfo(found.cell);
  return info && (info.rowSpan > 1 || info.colSpan > 1) ? found : undefined;
}

/**
 * The cell at the caret or the one on its right, whichever is read first, if they make a rectangle.
 * With `isDown`, the cell at the caret, if it makes one with the cell below.
 */
function findMergeable(editor: Editor, isDown: boolean): CellOfTable | undefined {
  const found = findSingleCell(editor);
  const info = found?.model.getCellInfo(found.cell);
  if (!found || !info) return undefined;
  const { model, cell } = found;
  const isReversed = !isDown && isRightToLeft(model.table);
  // A cell in column 1 that spans 2 has its right neighbour in column 3, or in column 0 if the
  // table runs from right to left.
  const nextCol = isReversed ? info.colIndex - 1 : info.colIndex + info.colSpan;
  const neighbour = isDown
    ? model.getCellAt(info.rowIndex + info.rowSpan, info.colIndex)
    : model.getCellAt(info.rowIndex, nextCol);
  const other = model.getCellInfo(neighbour);
  // Two cells side by side must begin in the same row and span as many rows, or the merged cell
  // would not be a rectangle. At the table's edge there is no info to compare, so nothing fits.
  const fits = isDown
    ? other?.colIndex === info.colIndex && other.colSpan === info.colSpan
    : other?.rowIndex === info.rowIndex && other.rowSpan === info.rowSpan;
  // A heading cell and a plain one aren't merged.
  if (!fits || neighbour?.tagName !== cell.tagName) return undefined;
  return { model, cell: isReversed ? neighbour : cell };
}

function insertColumns(editor: Editor, isOnLeft: boolean): void {
  const { cell: td } = getTableItemsByRange(editor);
  const model = openTable(editor, { td });
  if (!model) return;
  // Left is before the cell in a table from left to right, and after it in one from right to left.
  // For the right side it is the other way round.
  const isBefore = isOnLeft !== isRightToLeft(model.table);
  // Measured before the insertion, while width and column count still belong together: 300 pixels
  // and 3 columns give 100.
  const averageWidth = Math.round(model.table.offsetWidth / model.colsNum);
  // Both edges belong to the range, so columns 1 to 2 count as 2.
  const countColumns = ({ beginColIndex, endColIndex }: CellsRange) =>
    endColIndex - beginColIndex + 1;
  insertBeside(editor, { td }, countColumns, (_model, place, source) => {
    model.insertCol(isBefore ? place.beginColIndex : place.endColIndex + 1, source);
    model.updateWidth(averageWidth);
  });
}
