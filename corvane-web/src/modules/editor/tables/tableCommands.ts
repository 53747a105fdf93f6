/*
 * Changes tables through the content model of the editor rather than through its DOM.
 * runTableOperation sends insertions to insertCells, which gives the new cells the format of their
 * neighbors, and passes other operations to the core. insertParagraphBesideTable first maps the
 * table element to its block with findTableBlockLocation, then adds a paragraph next to it in the
 * same group.
 */
import { getCellFormat } from 'editor-content';
import {
  editTable,
  formatTableWithContentModel,
  insertTableColumn,
  insertTableRow,
} from 'roosterjs-content-model-api';
import {
  createBr,
  createParagraph,
  createSelectionMarker,
  getSelectedCells,
  mutateBlock,
  setSelection,
} from 'roosterjs-content-model-dom';
import type {
  IEditor,
  ReadonlyContentModelBlockGroup,
  ShallowMutableContentModelTable,
  TableOperation,
} from 'roosterjs-content-model-types';

export type TableSide = 'before' | 'after';

/**
 * Searches depth first, because a table can sit in a block group or in a cell of another table.
 * The result names the direct parent and the index in its blocks, which is what a splice needs.
 */
export function findTableBlockLocation(
  root: ReadonlyContentModelBlockGroup,
  table: HTMLTableElement,
): { group: ReadonlyContentModelBlockGroup; index: number } | undefined {
  for (const [index, block] of root.blocks.entries()) {
    // A block is matched by its cached element, so a table whose model block has no such element
    // is not found.
    if (block.blockType === 'Table' && block.cachedElement === table) return { group: root, index };
    let children: readonly ReadonlyContentModelBlockGroup[] = [];
    if (block.blockType === 'BlockGroup') children = [block];
    if (block.blockType === 'Table') {
      // Positions covered by a merged cell have no content to search.
      children = block.rows.flatMap(({ cells }) =>
        cells.filter((it) => !it.spanAbove && !it.spanLeft),
      );
    }
    for (const child of children) {
      const location = findTableBlockLocation(child, table);
      if (location) return location;
    }
  }
  return undefined;
}

/** Lets the caret leave a table that begins or ends the body. */
export function insertParagraphBesideTable(
  editor: IEditor,
  table: HTMLTableElement,
  side: TableSide,
) {
  editor.formatContentModel(
    (model) => {
      const location = findTableBlockLocation(model, table);
      // Returning false tells the core that the model is unchanged.
      if (!location) return false;
      const marker = createSelectionMarker(model.format);
      const paragraph = createParagraph();
      paragraph.segments.push(marker, createBr(model.format));
      // For a table at index 2, before inserts at 2 and pushes the table to 3, while after inserts
      // at 3.
      const index = location.index + (side === 'after' ? 1 : 0);
      mutateBlock(location.group).blocks.splice(index, 0, paragraph);
      setSelection(model, marker);
      return true;
    },
    { apiName: 'insertParagraphBesideTable' },
  );
}

/** Inserts rows or columns whose cells take the text format of the cells next to them. */
function insertCells(
  editor: IEditor,
  operation: 'insertAbove' | 'insertBelow' | 'insertLeft' | 'insertRight',
) {
  const isRow = operation === 'insertAbove' || operation === 'insertBelow';
  formatTableWithContentModel(editor, 'editTable', (table: ShallowMutableContentModelTable) => {
    const selected = getSelectedCells(table);
    if (!selected) return;
    // The source is the edge of the selection that borders the new cells: with rows 1 to 2
    // selected, inserting above reads row 1 and inserting below reads row 2.
    const sourceRow = operation === 'insertAbove' ? selected.firstRow : selected.lastRow;
    const sourceColumn = operation === 'insertLeft' ? selected.firstColumn : selected.lastColumn;
    // Formats are read before the insertion, which shifts the indexes. The list is indexed by
    // column for new rows and by row for new columns.
    const formats = isRow
      ? table.rows[sourceRow]?.cells.map((_, column) => getCellFormat(table, sourceRow, column))
      : table.rows.map((_, row) => getCellFormat(table, row, sourceColumn));
    // New cells are recognized by object identity, since their positions depend on the operation
    // and the selection.
    const existing = new Set(table.rows.flatMap(({ cells }) => cells));

    if (isRow) insertTableRow(table, operation);
    else insertTableColumn(table, operation);

    let hasCaret = false;
    for (const [row, { cells }] of table.rows.entries()) {
      for (const [column, cell] of cells.entries()) {
        const format = formats?.[isRow ? column : row];
        if (existing.has(cell)) continue;
        // The core selects the new cells; a caret in the first one lets the user type on.
        delete mutateBlock(cell).isSelected;
        // A covered position shows no content, so it must not receive the caret either.
        if (cell.spanAbove || cell.spanLeft) continue;
        const paragraph = createParagraph(false, format?.blockFormat);
        if (!hasCaret) paragraph.segments.push(createSelectionMarker(format?.segmentFormat));
        hasCaret = true;
        paragraph.segments.push(createBr(format?.segmentFormat));
        mutateBlock(cell).blocks = [paragraph];
      }
    }
  });
}

export function runTableOperation(editor: IEditor, operation: TableOperation): void {
  switch (operation) {
    case 'insertAbove':
    case 'insertBelow':
    case 'insertLeft':
    case 'insertRight':
      insertCells(editor, operation);
      break;
    default:
      editTable(editor, operation);
  }
}
