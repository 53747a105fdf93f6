/*
 * Carries out editor commands on tables: selecting and clearing cells, deleting, inserting,
 * copying and aligning. Handlers that need the editor get it as their this. Row and column changes
 * first open the table's model through openTable, which repairs the grid, and then read a range of
 * slots from it. Which cells are selected is held twice, in the model of the table and as a flag
 * on the editor's selection, so code that changes one has to bring the other into line.
 */
import * as domUtils from '../../dom/domUtils.ts';
import { env } from '../../env/env.ts';
import { getMessage } from '../../i18n/ravelinI18next.ts';
import { element } from '../../templates/runtime.ts';
import { setEndCursorNode } from '../dom/caret.ts';
import * as domHelper from '../dom/domHelper.ts';
import { type Editor, type EditorCommand, selectionCommandFlags } from '../types.ts';
import { deleteNode } from './contentOperations.ts';
import type { EditorTable } from './EditorTable.ts';
import type { CellsRange } from './tableGrid.ts';
import { getEditorTable } from './tableLookup.ts';
import type { CellAlignment } from './tableOperations.ts';

type Cell = HTMLTableCellElement;
type Table = HTMLTableElement;

/** Where a command acts. If cells of the table are selected, it acts on these. */
export interface CellArgument {
  /**
   * Wins over td when openTable looks for the model. Deleting rows or columns reports itself
   * unavailable without it.
   */
  table?: Table | null;
  /**
   * Inserting a row reports itself unavailable without it, though insertBeside itself can fall
   * back on the first selected cell.
   */
  td?: Cell | null;
}

/**
 * Counts, not indexes: inserttable does nothing if either is below 1.
 */
export interface TableSize {
  row: number;
  col: number;
}

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** Cells of this table have been selected. */
    SelectTableCell: Table;
    /**
     * Fired after the models and the flag are cleared. It names no table, since the command goes
     * through all tables in the body.
     */
    ClearAllTableSelected: undefined;
    CopyTable: Table;
    /** The table is still in the document. */
    BeforeDeleteTable: Table;
    /**
     * Fired once the markup is in and the new table has been found by its id.
     */
    AfterInsertTable: Table;
  }
}

const newTableStyle = 'border-collapse: collapse;border: 1px solid #666666;';
/**
 * The left and right padding (2 × 8) and borders (2 × 1) add up to the 18 of newCellFrame, so
 * change the two together.
 */
const newCellStyle = 'border: 1px solid #666666;padding:3px 8px;';
/** The borders and the padding of a new cell. */
const newCellFrame = 18;

/** The commands for whole rows, columns, cells and tables. */
export const tableCellCommands: Record<string, EditorCommand> = {
  clearalltableselected: {
    ...selectionCommandFlags,
    execCommand() {
      for (const table of domUtils.find(this.getBody(), 'table', true)) {
        // Reads the property instead of calling getEditorTable, which would create a model for
        // every table that has none.
        (table as Table).editorTable?.clearSelected();
      }
      this.selection.setSelectedRange(false);
      this.fire('ClearAllTableSelected');
    },
  },

  deletetable: {
    execCommand(_name, table?: Table | null) {
      if (!table) return;
      if (table.editorTable?.hasSelected()) this.execCommand('clearalltableselected');
      // The selection is cleared before this, while the table still has its model. Setting the
      // property to null afterwards lets getEditorTable build a new model if the same element is
      // used again.
      table.editorTable?.dispose();
      table.editorTable = null;
      this.fire('BeforeDeleteTable', table);
      deleteNode(this, table);
    },
  },

  /** Of the selected cells. They stay selected. */
  emptycells: {
    execCommand(_name, table?: Table | null) {
      for (const cell of table?.editorTable?.selectedTds ?? []) {
        // The block is asked for anew for each cell, because one node can stand in only one place.
        cell.replaceChildren(this.getEmptyBlock());
      }
    },
  },

  deletecol: {
    queryCommandState: (_name, argument?: CellArgument) => (argument?.table ? 0 : -1),
    execCommand(_name, argument?: CellArgument) {
      const model = openTable(this, argument);
      const range = this.selection.getRange();
      const columns = model && findDeleted(model, argument?.td);
      if (!columns) return;
      const { beginColIndex, endColIndex } = columns;
      // A table can't be left without columns: if the range covers them all, such as 0 to 3 of
      // four, the table itself goes.
      if (beginColIndex === 0 && endColIndex >= model.colsNum - 1) {
        this.execCommand('deletetable', model.table);
        return;
      }
      // Runs from the last column to the first, so that a deletion doesn't shift the columns still
      // to be deleted.
      for (let col = endColIndex; col >= beginColIndex; col -= 1) model.deleteCol(col);
      // The caret goes to the column that moved into the gap, or to the last one. If columns 2 and
      // 3 of four are gone, colsNum is 2 and min(2, 1) gives column 1.
      const cell = model.getCellAt(0, Math.min(beginColIndex, model.colsNum - 1));
      finishChange(this, model);
      if (cell) setEndCursorNode(cell, range);
    },
  },

  deleterow: {
    queryCommandState: (_name, argument?: CellArgument) => (argument?.table ? 0 : -1),
    execCommand(_name, argument?: CellArgument) {
      const model = openTable(this, argument);
      const range = this.selection.getRange();
      const rows = model && findDeleted(model, argument?.td);
      if (!rows) return;
      const { beginRowIndex, endRowIndex } = rows;
      if (beginRowIndex === 0 && endRowIndex >= model.rowsNum - 1) {
        this.execCommand('deletetable', model.table);
        return;
      }
      for (let row = endRowIndex; row >= beginRowIndex; row -= 1) model.deleteRow(row);
      // Takes the row that moved up into the gap. If the last rows were deleted, nothing is at
      // that index and the row above the gap is used.
      const cell = model.getCell(beginRowIndex, 0) ?? model.getCell(beginRowIndex - 1, 0);
      finishChange(this, model);
      if (cell) setEndCursorNode(cell, range);
    },
  },

  insertrowbefore: {
    queryCommandState: (_name, argument?: CellArgument) => (argument?.td ? 0 : -1),
    execCommand(_name, argument: CellArgument = {}) {
      insertBeside(this, argument, countRows, (model, { beginRowIndex }, source) => {
        // The index stays the same for repeated insertions, so each new row pushes the earlier
        // ones and the selected rows down.
        model.insertRow(beginRowIndex, source);
      });
    },
  },

  insertrowafter: {
    queryCommandState: (_name, argument?: CellArgument) => (argument?.td ? 0 : -1),
    execCommand(_name, argument: CellArgument = {}) {
      insertBeside(this, argument, countRows, (model, { endRowIndex }, source) => {
        model.insertRow(endRowIndex + 1, source);
      });
    },
  },

  inserttable: {
    queryCommandState() {
      const start = this.selection.getStart();
      // Unavailable while the selection starts in a cell, so a menu that asks for the state
      // doesn't offer a table within a table.
      return domHelper.findParentByTagName(start, ['td', 'th'], true) ? -1 : 0;
    },
    execCommand(_name, size?: Partial<TableSize>) {
      const { row = 0, col = 0 } = size ?? {};
      if (row < 1 || col < 1) return undefined;
      const { startContainer } = this.selection.getRange();
      const block = domHelper.findParent(startContainer, domHelper.isBlockElm, true);
      // The width attribute leaves out padding and border: a block 600 wide with 4 columns gives
      // 150 - 18 = 132 for each cell.
      const cellWidth = Math.floor(domUtils.getWidth(block ?? this.getBody()) / col) - newCellFrame;
      // The table goes in as markup, so the id is the way to find its element afterwards.
      const id = `zuv_table_${Date.now()}`;
      const html = renderTable(id, { row, col }, cellWidth, this.getEmptyBlock().outerHTML);
      return this.execCommand('inserthtml', html).then(() => {
        const table = this.getDoc().getElementById(id);
        if (table) this.fire('AfterInsertTable', table as Table);
      });
    },
  },

  selectalltable: {
    ...selectionCommandFlags,
    execCommand(_name, table?: Table | null) {
      const model = getEditorTable(table, this);
      if (!table || !model) return;
      model.update();
      model.selectAll();
      // Takes the model's answer instead of true, so that the flag isn't set for a table in which
      // nothing got selected.
      this.selection.setSelectedRange(model.hasSelected());
      this.fire('SelectTableCell', table);
    },
  },

  /** Resolves to whether the table is in the clipboard. */
  tablecopy: {
    ...selectionCommandFlags,
    queryCommandState: () => env.Support.Copy,
    execCommand(_name, table?: Table | null) {
      if (!table) return false;
      const model = getEditorTable(table, this);
      // Has to be read before the selection is cleared, as it is needed to select the same cells
      // again at the end.
      const cellsRange = model?.cellsRange;
      // The marks of selected cells must not get into the clipboard.
      this.execCommand('clearalltableselected');
      const range = this.selection.getRange();
      // Browsers copy only from the document that has the focus.
      this.getBody().focus({ preventScroll: true });
      // Works on a clone, so that range still holds the earlier selection and can restore it
      // below.
      range.cloneRange().selectNode(table).select(true);
      const isCopied = copySelection(this);
      if (isCopied) {
        this.fire('ShowPromptTips', { text: getMessage('common.copy.clipboard') });
      }
      range.select(true);
      if (cellsRange) {
        model?.setSelected(cellsRange);
        this.selection.setSelectedRange(true);
      }
      // Fired after a failed copy too; the return value tells the outcome.
      this.fire('CopyTable', table);
      return isCopied;
    },
  },

  cellalign: {
    execCommand(_name, argument?: CellArgument, alignment?: CellAlignment) {
      if (!argument || !alignment) return;
      const model = openTable(this, argument);
      const { td } = argument;
      // Selected cells go before td, which is then ignored. The caret is moved only when a single
      // cell is aligned.
      if (model?.hasSelected()) {
        for (const cell of model.selectedTds) alignCell(cell, alignment);
      } else if (td) {
        alignCell(td, alignment);
        setEndCursorNode(td, this.selection.getRange());
      }
    },
  },

  tablealign: {
    execCommand(_name, table?: Table | null, align?: string) {
      if (!table || !align) return;
      this.execCommand('clearalltableselected');
      if (align === 'none') table.removeAttribute('align');
      else table.setAttribute('align', align);
      // Inline float and margin would override the align attribute, which browsers treat as a
      // weaker hint, so they are emptied for every alignment.
      domUtils.setStyles(table, { float: '', margin: '' });
    },
  },
};

/** The model of a table, with a grid that is true and complete. */
export function openTable(editor: Editor, argument?: CellArgument): EditorTable | undefined {
  // Repairing can change the grid, so take indexes from the model only after this call. The result
  // is undefined if neither element leads to a table.
  const model = getEditorTable(argument?.table ?? argument?.td, editor);
  model?.repair();
  return model;
}

/** Call it after a change that can have taken the selected cells away. */
export function finishChange(editor: Editor, model: EditorTable): void {
  // Acts only if the flag is still set while this model has no selected cells left; otherwise the
  // selection stays.
  if (editor.selection.hasSelectedRange() && !model.hasSelected()) {
    editor.execCommand('clearalltableselected');
  }
}

/**
 * Runs an insertion at the cell, or as often as the selection has rows or columns. The caret stays
 * where it is.
 */
export function insertBeside(
  editor: Editor,
  { table, td }: CellArgument,
  countOf: (range: CellsRange) => number,
  insert: (model: EditorTable, place: CellsRange, source: Cell) => void,
): void {
  const model = openTable(editor, { table, td });
  const source = td ?? model?.selectedTds[0];
  const place = model && source && (model.cellsRange ?? model.getRangeOf(source));
  // Returns before the bookmark is made, so that none is left unresolved.
  if (!place) return;
  // With rows 1 and 2 selected, two rows are inserted. Without a selection it is one, even if the
  // cell spans several.
  const count = model.hasSelected() ? countOf(place) : 1;
  const range = editor.selection.getRange();
  // Set before the first insertion and resolved after the last, because changes to the table in
  // between can displace the range.
  const bookmark = range.createBookmark(true);
  for (let n = 0; n < count; n += 1) insert(model, place, source);
  range.moveToBookmark(bookmark).select(true);
}

function countRows({ beginRowIndex, endRowIndex }: CellsRange): number {
  // Both ends are included, so rows 2 to 4 count as 3.
  return endRowIndex - beginRowIndex + 1;
}

/** The selected rectangle, or the first slot of the cell. */
function findDeleted(model: EditorTable, cell: Cell | null | undefined): CellsRange | undefined {
  if (model.cellsRange) return model.cellsRange;
  // The spans are left out on purpose of the range: a cell at column 1 with a colSpan of 2 gives
  // columns 1 to 1, and one column is deleted.
  const info = model.getCellInfo(cell);
  return (
    info && {
      beginRowIndex: info.rowIndex,
      beginColIndex: info.colIndex,
      endRowIndex: info.rowIndex,
      endColIndex: info.colIndex,
    }
  );
}

function alignCell(cell: Cell, { align, valign }: CellAlignment): void {
  cell.setAttribute('align', align);
  cell.setAttribute('valign', valign);
  // Content with an alignment of its own would not follow the cell, so every element inside loses
  // the attributes and gets the new values as styles.
  for (const inner of domUtils.find(cell, '*', true)) {
    domHelper.removeAttributes(inner, 'align,valign');
    domUtils.setStyles(inner, { textAlign: align, verticalAlign: valign });
  }
}

function renderTable(
  id: string,
  { row, col }: TableSize,
  cellWidth: number,
  emptyLine: string,
): string {
  // With too many columns for the text's width, they share what there is.
  const width = cellWidth > 0 ? cellWidth : null;
  const cell = element('td', { vAlign: 'top', style: newCellStyle, width }, emptyLine);
  const rows = element('tr', {}, cell.repeat(col)).repeat(row);
  const table = element('table', { id, style: newTableStyle }, element('tbody', {}, rows));
  // The empty lines leave a place for the caret before and after the table, even if there is no
  // other content.
  return emptyLine + table + emptyLine;
}

function copySelection(editor: Editor): boolean {
  // The browser may refuse by returning false or by throwing. Both end as false, so that tablecopy
  // goes on and restores the selection.
  try {
    return editor.getDoc().execCommand('copy');
  } catch {
    return false;
  }
}
