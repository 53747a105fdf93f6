import { BaseObject } from '../../class/BaseObject.ts';
import { createClass } from '../../class/createClass.ts';
import { Children } from '../../component/Children.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { FocusInput } from '../../form/FocusInput.ts';
import { getMessage } from '../../i18n/ravelinI18next.ts';
import { tableFocusInputTpl } from '../../templates/editorChrome.ts';
import { setStartCursorNode } from '../dom/caret.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import { tableCellCommands } from './tableCellCommands.ts';
import { findSelectedCell } from './tableLookup.ts';
import { tableStructureCommands } from './tableStructureCommands.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** A key for the selected cells, by its command, such as `selectDown`. */
    TableKeyCommand: string;
  }
}

/** The table whose selected cells take the keys. One for the page, like the focus. */
let focusedTable: HTMLTableElement | null = null;

/**
 * The commands of tables. While cells are selected, a hidden input has the focus, so that keys act
 * on the cells.
 */
export class TableCommand
  extends createClass({ Extends: BaseObject, Implements: [Children] })
  implements EditorPlugin
{
  static override className = 'TableCommand';

  declare private __oFocusInput: FocusInput;

  initPlugin(editor: Editor): void {
    Object.assign(editor.commands, tableCellCommands, tableStructureCommands);
    this.createFocusInput(editor);
    editor.on('AfterInsertTable', (table) => {
      const cell = table.rows[0]?.cells[0];
      if (cell) setStartCursorNode(cell, editor.selection.getRange());
    });
  }

  private createFocusInput(editor: Editor): void {
    const node = domUtils.append(editor.getEditorContainer(), tableFocusInputTpl());
    const input = domUtils.find(node, 'input');
    input?.setAttribute('aria-label', getMessage('editor.cell.selected'));
    // The Tab key leaves it out.
    input?.setAttribute('tabindex', '-1');
    const focusInput = this.registerChild(
      new FocusInput({ cfg_dom_node: node, cfg_remove_on_dispose: 1 }),
    );
    this.__oFocusInput = focusInput;
    focusInput.on('KeyCommand', ({ command, evt }) => {
      const table = focusedTable;
      if (command === 'copy' || command === 'cut') {
        evt.preventDefault();
        if (!table || !editor.queryCommandState('tablecopy')) return;
        const copying = editor.execCommand<boolean>('tablecopy', table);
        if (command === 'cut')
          copying.then((isCopied) => isCopied && removeSelected(editor, table));
      } else if (command === 'undo' || command === 'redo') {
        editor.execCommand(command);
      } else if (command !== 'removeSelection') {
        editor.fire('TableKeyCommand', command);
      } else removeSelected(editor, table);
    });
    const focusNav = focusInput.createFocusNav();
    focusNav.on('BlurCommand', () => {
      focusedTable = null;
    });
    // It comes back from a menu.
    focusNav.on('FocusCommand', () => {
      focusedTable = findSelectedCell(editor)?.closest('table') ?? null;
    });

    editor.on('SelectTableCell', (table) => this.activeTable(editor, table));
    editor.on('ClearAllTableSelected', () => {
      focusedTable = null;
      if (domUtils.isInside(document.activeElement, node)) editor.focus();
    });
    editor.on('CopyTable', (table) => {
      if (table.editorTable?.hasSelected()) this.activeTable(editor, table);
    });
  }

  /** Puts the hidden input beside the selection, so that the page doesn't scroll to it. */
  private activeTable(editor: Editor, table: HTMLTableElement): void {
    const { top } = editor.selection.getRange().getOffset();
    domUtils.setStyle(this.__oFocusInput.el, 'top', top);
    this.__oFocusInput.focus();
    focusedTable = table;
  }
}

/** Removes the table if all its cells are selected. Otherwise, it only empties these. */
function removeSelected(editor: Editor, table: HTMLTableElement | null): void {
  const isWhole = table?.parentElement && table.editorTable?.isAllSelected();
  editor.execCommand(isWhole ? 'deletetable' : 'emptycells', table);
}
