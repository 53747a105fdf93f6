/*
 * Turns pointer drags, Shift presses and key commands into a block of selected cells. These record
 * an anchor, a head and an area in `drag`, `select` passes them to the table's model, and
 * `announce` then fires `SelectTableCell`, upon which TableCommand moves the focus to its hidden
 * input. A left press first clears the old selection, and the document's mouse handlers stay from
 * a press in a table until the drag ends. The Tab key works apart from this: it only moves the
 * caret from cell to cell.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { setEndCursorNode } from '../dom/caret.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import type { EditorTable } from './EditorTable.ts';
import { getRelation, inTableSide } from './tableBorders.ts';
import { findSelectedCell, getEditorTable } from './tableLookup.ts';
import { getAllCellsInTable, isRightToLeft } from './tableOperations.ts';

type Cell = HTMLTableCellElement;
type Area = 'cells' | 'rows' | 'columns';

/** From where to where cells are being selected. */
interface Drag {
  /**
   * For `rows` and `columns`, `select` uses only the row or the column indexes of the range, so
   * whole rows or columns are marked.
   */
  area: Area;
  model: EditorTable;
  anchor: Cell;
  /**
   * The cell reached last. It moves with the pointer or the keys while the anchor stays.
   */
  head: Cell;
  /** What it has selected last. Others select cells, too. */
  selected?: readonly Cell[];
}

/**
 * How far each command moves the head. The infinite steps rely on the limits in `moveBy`, which
 * turn them into the first or last column.
 */
const keySteps: Record<string, [rows: number, columns: number]> = {
  selectUp: [-1, 0],
  selectDown: [1, 0],
  selectLeft: [0, -1],
  selectRight: [0, 1],
  selectStart: [0, Number.NEGATIVE_INFINITY],
  selectEnd: [0, Number.POSITIVE_INFINITY],
};

/** In tables from right to left, the next column is on the left. */
const reversedKeys: Record<string, string> = {
  selectLeft: 'selectRight',
  selectRight: 'selectLeft',
};

/**
 * Selects cells: with the pointer or the Shift key from one cell to another, and whole columns and
 * rows from the upper and left edge of a table.
 */
export class TableSelection extends BaseObject implements EditorPlugin {
  static override className = 'TableSelection';

  declare private editor: Editor;
  declare private drag: Drag | null;
  declare private stopFollowing: (() => void) | null;

  initPlugin(editor: Editor): void {
    this.editor = editor;
    this.drag = null;
    this.stopFollowing = null;
    editor.on('mousedown', (evt) => this.handlePress(evt));
    editor.on('mousemove', (evt) => this.showSideCursor(evt));
    editor.on('keyup', (evt) => {
      if (evt.shiftKey) this.selectSpannedCells();
    });
    editor.getKeyNav().on('KeyCommand', ({ command, evt }) => {
      // Other commands give `undefined`. For these, and when `goToCell` finds nowhere to go, the
      // event keeps its default action.
      const step = { tabDown: 1, shiftTabDown: -1 }[command];
      if (step && this.goToCell(step)) evt.preventDefault();
    });
    editor.on('TableKeyCommand', (command) => this.handleKey(command));
    // The cells that are selected are about to go.
    editor.on('BeforeSetContent', () => this.clear());
  }

  /**
   * The handlers of a running drag sit directly on the document, so they have to be taken off here
   * if the editor goes in the middle of one.
   */
  override dispose(): void {
    this.stopFollowing?.();
    super.dispose();
  }

  private handlePress(evt: MouseEvent): void {
    if (evt.button !== 0 || !this.editor.isContentEditable()) return;
    const cell = findCell(evt.target);
    // Read before `clear`, which sets the field to null. A Shift press needs the old anchor.
    const previous = this.drag;
    // Comes before the check for a cell, so that a left press outside any table drops the
    // selection, too.
    this.clear();
    const model = getEditorTable(cell, this.editor);
    if (!cell || !model) return;
    model.update();

    const area = findArea(cell, evt);
    // With Shift, the selection grows from the last drag's anchor if that was in this table,
    // otherwise from the cell with the caret. After a press in the first cell, a Shift press in
    // the third cell of the third row selects three by three cells.
    const continued = previous?.model === model ? previous.anchor : this.findCaretCell(model);
    const extended = evt.shiftKey && continued !== cell ? continued : undefined;
    this.drag = { area, model, anchor: extended ?? cell, head: cell };
    // A plain press inside a cell selects nothing yet and keeps its default action, so the browser
    // can still place the caret or select text there.
    if (area !== 'cells' || extended) {
      evt.preventDefault();
      this.select();
    }
    this.followPointer();
  }

  private followPointer(): void {
    const doc = this.editor.getDoc();
    const move = (evt: MouseEvent) => {
      const { drag } = this;
      // The button can be released where this document gets no `mouseup`. The next move without a
      // pressed button then ends the drag.
      if (!drag || evt.buttons === 0) {
        this.finish();
        return;
      }
      const head = findCellOf(drag.model.table, evt.target);
      const isSelecting = drag.model.hasSelected();
      // The browser would select text.
      if (isSelecting) evt.preventDefault();
      // While the pointer stays in the first cell and no cells are selected, the browser goes on
      // selecting text. Once a second cell was reached, going back to the first one changes the
      // head, so that this one cell is then selected as a cell.
      if (!head || (head === drag.head && (isSelecting || head === drag.anchor))) return;
      evt.preventDefault();
      drag.head = head;
      this.select();
    };
    const release = () => this.finish();
    // The field holds the remover of one pair of handlers. Without this call, those of an earlier
    // drag would stay on the document.
    this.stopFollowing?.();
    doc.addEventListener('mousemove', move);
    doc.addEventListener('mouseup', release);
    this.stopFollowing = () => {
      this.stopFollowing = null;
      doc.removeEventListener('mousemove', move);
      doc.removeEventListener('mouseup', release);
    };
  }

  /** Marks the cells between anchor and head. */
  private select(): void {
    if (!this.drag) return;
    const { area, model, anchor, head } = this.drag;
    const range = model.getCellsRange(anchor, head);
    const { beginRowIndex, beginColIndex, endRowIndex, endColIndex } = range;
    if (area === 'rows') model.selectRows({ beginRowIndex, endRowIndex });
    else if (area === 'columns') model.selectColumns({ beginColIndex, endColIndex });
    else model.setSelected(range);
    // Keeps the model's array itself, because `handleKey` compares it by identity to learn whether
    // the selection is still the one made here.
    this.drag.selected = model.selectedTds;
    this.putCaretInto(anchor);
  }

  /** Commands find the table by the caret. */
  private putCaretInto(cell: Cell): void {
    setEndCursorNode(cell, this.editor.selection.createRange());
  }

  private finish(): void {
    this.stopFollowing?.();
    const { drag } = this;
    // Without selected cells, it was a click or a selection of text, so the caret stays where the
    // browser put it.
    if (!drag?.model.hasSelected()) return;
    // The browser has moved it with the pointer.
    this.putCaretInto(drag.anchor);
    this.announce(drag.model);
  }

  /**
   * Runs at the end of a drag rather than at each cell on the way, but after each key step, as
   * every one of those is complete in itself.
   */
  private announce(model: EditorTable): void {
    this.editor.selection.setSelectedRange(true);
    this.editor.fire('SelectTableCell', model.table);
    this.editor.nodeChanged();
  }

  /**
   * Without `drag`, the next pointer move ends the following, and the next key starts from the
   * selected cells instead of an old anchor.
   */
  private clear(): void {
    this.drag = null;
    if (this.editor.selection.hasSelectedRange()) this.editor.execCommand('clearalltableselected');
  }

  /** Text can't be selected across cells, so the cells are. */
  private selectSpannedCells(): void {
    const range = this.editor.selection.getRange();
    if (range.collapsed) return;
    const anchor = findCell(range.startContainer);
    const model = getEditorTable(anchor, this.editor);
    const head = model && findCellOf(model.table, range.endContainer);
    // A selection inside one cell remains a selection of text, and one that ends outside the table
    // is left alone.
    if (!anchor || !head || head === anchor) return;
    model.update();
    this.drag = { area: 'cells', model, anchor, head };
    this.select();
    this.announce(model);
  }

  private handleKey(command: string): void {
    const { editor } = this;
    const table = findSelectedCell(editor)?.closest('table');
    const model = getEditorTable(table, editor);
    const first = model?.selectedTds[0];
    if (!table || !model || !first) return;
    const isReversed = isRightToLeft(table);
    // In a table from right to left, `selectLeft` is looked up as `selectRight` and gives `[0,
    // 1]`, the next column. `selectStart` and `selectEnd` aren't swapped.
    const step = keySteps[(isReversed && reversedKeys[command]) || command];
    if (command === 'selectAll') {
      editor.execCommand('selectalltable', table);
    } else if (step) {
      // If something else has selected the cells, such as the command for the whole table, the
      // first and the last of them serve as anchor and head.
      const { anchor, head } =
        this.drag?.selected === model.selectedTds
          ? this.drag
          : { anchor: first, head: model.selectedTds.at(-1) ?? first };
      // Only the head moves, so the block grows or shrinks. With the anchor in row 1, column 1 and
      // the head in row 1, column 2, `selectDown` puts the head in row 2 and selects two by two
      // cells.
      this.drag = { area: 'cells', model, anchor, head: moveBy(model, head, step) };
      this.select();
      this.announce(model);
    } else if (command.startsWith('jump')) {
      // Back to the text.
      this.clear();
      setEndCursorNode(first, editor.selection.getRange());
    }
  }

  /** Beyond the last cell, there is a new row. Before the first one, the key leaves the text. */
  private goToCell(step: number): boolean {
    const start = this.editor.selection.getStart();
    // In a list, the key indents.
    const cell = domHelper.findParentByTagName(start, ['td', 'th', 'li'], true) as Cell | null;
    const table = cell?.closest('table');
    // A list item isn't among the cells, so its index is -1 and the method returns false.
    const index = getAllCellsInTable(table).indexOf(cell as Cell);
    if (!cell || !table || index + step < 0 || index < 0) return false;
    // Looks the cells up anew at each call, as a new row changes them. From index 5, the last in a
    // table of two by three, nothing is found at 6 until the row is inserted.
    const findNext = () => getAllCellsInTable(table)[index + step];
    if (!findNext()) this.editor.execCommand('insertrowafter', { table, td: cell });
    const next = findNext();
    if (!next) return false;
    this.putCaretInto(next);
    this.editor.nodeChanged();
    return true;
  }

  private findCaretCell(model: EditorTable): Cell | undefined {
    return findCellOf(model.table, this.editor.selection.getRange().startContainer);
  }

  private showSideCursor(evt: MouseEvent): void {
    const cell = evt.buttons === 0 && findCell(evt.target);
    if (cell && findArea(cell, evt) !== 'cells') this.editor.getBody().style.cursor = 'cell';
  }
}

function findCell(node: EventTarget | null): Cell | null {
  return domHelper.findParentByTagName(node as Node | null, ['td', 'th'], true) as Cell | null;
}

/** The cell of this table around a node, which can be in a table inside that cell. */
function findCellOf(table: HTMLTableElement, node: EventTarget | null): Cell | undefined {
  let cell = findCell(node);
  // Each round climbs out of one nested table. For a node outside this table, it ends with null
  // and the result is `undefined`.
  while (cell && cell.closest('table') !== table) cell = findCell(cell.closest('table'));
  return cell ?? undefined;
}

function findArea(cell: Cell, evt: MouseEvent): Area {
  const table = cell.closest('table');
  const relation = getRelation(cell, evt);
  // The upper edge is asked first, so where both edges match, columns win over rows.
  if (table && inTableSide(table, evt, relation, true)) return 'columns';
  return table && inTableSide(table, evt, relation) ? 'rows' : 'cells';
}

/** The cell that is so many rows and columns farther, or the last one on the way. */
function moveBy(model: EditorTable, cell: Cell, [rows, columns]: [number, number]): Cell {
  const range = model.getRangeOf(cell);
  if (!range) return cell;
  // A merged cell is left from its far side: from one that covers columns 1 and 2, a step right
  // leads to 3 and a step left to 0.
  const row = rows > 0 ? range.endRowIndex + rows : range.beginRowIndex + rows;
  const col = columns > 0 ? range.endColIndex + columns : range.beginColIndex + columns;
  // Keeps an index between 0 and the last one. With four columns, positive infinity becomes 3 and
  // negative infinity 0.
  const nearest = (index: number, count: number) => Math.max(0, Math.min(index, count - 1));
  return model.getCellAt(nearest(row, model.rowsNum), nearest(col, model.colsNum)) ?? cell;
}
