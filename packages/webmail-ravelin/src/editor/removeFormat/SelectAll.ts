/*
 * Registers the selectall command and binds Ctrl+A to it through a key command event. Around a
 * table the command hands over to selectalltable, provided that exists; otherwise it selects the
 * contents of the body.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import type { KeyCommand } from '../../keys/KeyNav.ts';
import * as domHelper from '../dom/domHelper.ts';
import { getTableByRange } from '../table/tableLookup.ts';
import { type Editor, type EditorPlugin, selectionCommandFlags } from '../types.ts';

/** Selects the whole text or, in a table, all its cells. */
export class SelectAll extends BaseObject implements EditorPlugin {
  static override className = 'SelectAll';

  initPlugin(editor: Editor): void {
    editor.commands.selectall = {
      ...selectionCommandFlags,
      execCommand() {
        const table = this.hasCommand('selectalltable') ? getTableByRange(this) : null;
        if (table) {
          this.execCommand('selectalltable', table);
          return;
        }
        const body = this.getBody();
        const range = this.selection.getRange().selectNodeContents(body);
        // An empty body gets a caret at its start, not a selection around its filler.
        if (domHelper.isEmptyBlock(body)) range.collapse(true);
        range.select(true);
      },
    };
    const keyNav = editor.getKeyNav();
    keyNav.addShortcut('Ctrl+A', 'selectAll');
    keyNav.on('KeyCommand', ({ command, evt }: KeyCommand) => {
      // Other shortcuts pass through with their default action intact.
      if (command !== 'selectAll') return;
      editor.execCommand('selectall');
      evt.preventDefault();
    });
  }
}
