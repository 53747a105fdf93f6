import * as domHelper from '../dom/domHelper.ts';
import type { Editor } from '../types.ts';
import { EditorTable } from './EditorTable.ts';

type Cell = HTMLTableCellElement;

/** Where the selection starts; all null outside tables. */
export interface TableItems {
  cell: Cell | null;
  tr: HTMLTableRowElement | null;
  table: HTMLTableElement | null;
}

/** The model of a table, or of the table around a cell or caption. Each table has one. */
export function getEditorTable(
  element: Node | null | undefined,
  editor: Pick<Editor, 'getEmptyBlock'>,
): EditorTable | undefined {
  const isInTable = ['td', 'th', 'caption', 'table'].some((name) =>
    domHelper.isTagNode(element, name),
  );
  const table = isInTable ? (element as Element).closest('table') : null;
  if (!table) return undefined;
  table.editorTable ??= new EditorTable({
    cfg_table: table,
    cfg_block_html: editor.getEmptyBlock().outerHTML,
  });
  return table.editorTable;
}

/** The model of the table at the caret, if some of its cells are selected. */
export function getEditorTableBySelected(editor: Editor): EditorTable | undefined {
  const model = getTableItemsByRange(editor).table?.editorTable;
  return model?.hasSelected() ? model : undefined;
}

/** The table cell in which the selection starts. */
export function getCellInRange(editor: Editor): Cell | null {
  const start = editor.selection.getStart();
  const isMarker = start?.id.startsWith('_zuv_bookmark_start_');
  const node = (isMarker && start?.nextSibling) || start;
  return (domHelper.findParentByTagName(node, ['td', 'th'], true) as Cell | null) ?? null;
}

export function getTableItemsByRange(editor: Editor): TableItems {
  const cell = getCellInRange(editor);
  return {
    cell,
    tr: (cell?.parentElement as HTMLTableRowElement | null | undefined) ?? null,
    table: cell?.closest('table') ?? null,
  };
}

/** The table around the start of the range, even if that is not in a cell. */
export function getTableByRange(editor: Editor): HTMLTableElement | null {
  const { startContainer } = editor.selection.getRange();
  return domHelper.findParentByTagName(startContainer, 'table', true) as HTMLTableElement | null;
}

/** The first of the selected cells, whatever their table. */
export function findSelectedCell(editor: Editor): Cell | null {
  return editor.getBody().querySelector<Cell>(`.${domHelper.EDITOR_ITEM_SELECT_CLASS}`);
}
