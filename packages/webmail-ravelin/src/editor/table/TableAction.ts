/*
 * Registers the toolbar button that inserts tables, and opens the table menu when a context menu
 * is requested. Requests come either from a cell under the pointer or from the hidden input while
 * cells are selected, and both end in `openContextMenu`. That function settles the selection first
 * and then shows the menu.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { commonButton } from '../../templates/editorChrome.ts';
import { setEndCursorNode } from '../dom/caret.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import { type TableButtonSettings, ToolbarTableButton } from './ToolbarTableButton.ts';
import { findSelectedCell, getCellInRange } from './tableLookup.ts';
import { showTableMenu } from './tableMenu.ts';

type Cell = HTMLTableCellElement;

/** The toolbar's table button, and the context menu of tables. */
export class TableAction extends BaseObject implements EditorPlugin {
  static override className = 'TableAction';

  initPlugin(editor: Editor): void {
    this.addTableButton(editor);
    editor.on('contextmenu', (evt) => {
      const cell = domHelper.findParentByTagName(evt.target as Node, ['td', 'th'], true);
      // Outside a cell, or while the content can't be edited, the event is left alone and the
      // browser's own menu can appear.
      if (!cell || !editor.isContentEditable()) return;
      evt.preventDefault();
      openContextMenu(editor, cell as Cell, evt);
    });
    // While cells are selected, the menu key comes from the hidden input.
    editor.getEditorContainer().addEventListener('contextmenu', (evt) => {
      const isFocusInput = (evt.target as Element).closest('.e_editor_focus_hwrap');
      const cell = findSelectedCell(editor);
      if (!isFocusInput || !cell) return;
      evt.preventDefault();
      // The menu key has no pointer position to offer, so the menu opens at the lower left corner
      // of the selected cell.
      const { left, bottom } = cell.getBoundingClientRect();
      openContextMenu(editor, cell, { clientX: left, clientY: bottom });
    });
  }

  private addTableButton(editor: Editor): void {
    const settings: Partial<TableButtonSettings> = {
      onItemClick: (size) => void editor.execCommand('inserttable', size),
      onNodeChange() {
        // Only a state of -1 disables the button; any other state enables it again.
        this.setDisabled(editor.queryCommandState('inserttable') === -1);
      },
    };
    editor.addButton({
      name: 'inserttable',
      cfg_component_html: commonButton({
        name: 'inserttable',
        iconCls: 'e_i_table',
        titleKey: 'editor.table.insert',
      }),
      cfg_component_type: ToolbarTableButton,
      cfg_component_args: settings,
    });
  }
}

function openContextMenu(
  editor: Editor,
  cell: Cell,
  { clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>,
): void {
  const table = cell.closest('table');
  if (!table) return;
  if (table.editorTable?.selectedTds.includes(cell)) {
    // The press took the focus from the selected cells. It comes back here after the menu.
    editor.fire('SelectTableCell', table);
  } else {
    // The menu is for this cell, and not for what was selected elsewhere.
    if (editor.selection.hasSelectedRange()) editor.execCommand('clearalltableselected');
    // A caret that is already in this cell keeps its place.
    if (getCellInRange(editor) !== cell) setEndCursorNode(cell, editor.selection.getRange());
  }
  // The given coordinates count from the editor's frame, but the menu is placed in the window
  // around it. With the frame's left edge at 200 and a press at 50, the menu gets 250. The new
  // event only carries the position and is not dispatched here.
  const frame = editor.getIframe().getBoundingClientRect();
  const evt = new MouseEvent('contextmenu', {
    clientX: frame.left + clientX,
    clientY: frame.top + clientY,
  });
  showTableMenu({ editor, table, td: cell }, { evt });
}
