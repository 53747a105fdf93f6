import { setEndCursorNode } from '../dom/caret.ts';
import type { Editor, EditorCommand } from '../types.ts';
import type { EditorTable } from './EditorTable.ts';
import { finishChange, insertBeside, openTable } from './tableCellCommands.ts';
import type { CellsRange } from './tableGrid.ts';
import { getEditorTable, getEditorTableBySelected, getTableItemsByRange } from './tableLookup.ts';

type Cell = HTMLTableCellElement;

/** The commands that act on the cell at the caret, or on the selected cells around it. */
export const tableStructureCommands: Record<string, EditorCommand> = {
  insertcolleft: {
    queryCommandState: stateInCell,
    execCommand() {
      insertColumns(this, ({ beginColIndex }) => beginColIndex);
    },
  },

  insertcolright: {
    queryCommandState: stateInCell,
    execCommand() {
      insertColumns(this, ({ endColIndex }) => endColIndex + 1);
    },
  },

  mergeright: {
    queryCommandState() {
      return findMergeable(this, false) ? 0 : -1;
    },
    execCommand() {
      changeCell(findMergeable(this, false), (model, cell) => model.mergeRight(cell));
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

/** The cell at the caret, if it and its neighbour make a rectangle. */
function findMergeable(editor: Editor, isDown: boolean): CellOfTable | undefined {
  const found = findSingleCell(editor);
  const info = found?.model.getCellInfo(found.cell);
  if (!found || !info) return undefined;
  const neighbour = isDown
    ? found.model.getCellAt(info.rowIndex + info.rowSpan, info.colIndex)
    : found.model.getCellAt(info.rowIndex, info.colIndex + info.colSpan);
  const other = found.model.getCellInfo(neighbour);
  const fits = isDown
    ? other?.colIndex === info.colIndex && other.colSpan === info.colSpan
    : other?.rowIndex === info.rowIndex && other.rowSpan === info.rowSpan;
  return fits && neighbour?.tagName === found.cell.tagName ? found : undefined;
}

function insertColumns(editor: Editor, getIndex: (place: CellsRange) => number): void {
  const { cell: td } = getTableItemsByRange(editor);
  const model = openTable(editor, { td });
  if (!model) return;
  const averageWidth = Math.round(model.table.offsetWidth / model.colsNum);
  const countColumns = ({ beginColIndex, endColIndex }: CellsRange) =>
    endColIndex - beginColIndex + 1;
  insertBeside(editor, { td }, countColumns, (_model, place, source) => {
    model.insertCol(getIndex(place), source);
    model.updateWidth(averageWidth);
  });
}
