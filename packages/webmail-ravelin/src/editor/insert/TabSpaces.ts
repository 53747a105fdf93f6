import { BaseObject } from '../../class/BaseObject.ts';
import type { Editor, EditorPlugin } from '../types.ts';

const tabSpaces = '\u00a0'.repeat(4);

/**
 * Tab outside of lists and tables: inserts spaces, or indents selected text, which Shift+Tab takes back. In
 * other fields it goes to the next one, but what is typed there next would press buttons. Shift+Tab without
 * a selection still leaves the text.
 */
export class TabSpaces extends BaseObject implements EditorPlugin {
  static override className = 'TabSpaces';

  initPlugin(editor: Editor): void {
    editor.getKeyNav().on('KeyCommand', ({ command, evt }) => {
      const isBack = command === 'shiftTabDown';
      const { collapsed } = editor.selection.getRange();
      if (!(command === 'tabDown' || (isBack && !collapsed))) return;
      if (evt.defaultPrevented || !editor.isContentEditable()) return;
      evt.preventDefault();
      if (collapsed) editor.execCommand('inserthtml', tabSpaces, { isSanitized: true });
      else editor.execCommand(isBack ? 'decreaseindent' : 'increaseindent');
    });
  }
}
