/*
 * Turns a menu action into work on the editor and reports whether its type was recognised. Copy
 * and cut run the browser's command, the pastes go to the clipboard reader, and deletion and word
 * selection go through the controller. True does not mean that something changed: pastes are not
 * awaited, and deleting in a read-only editor does nothing.
 */
import type { Action, EngineController } from '../../engine/index.ts';
import { SelectionTrigger } from '../../model/index.ts';
import { pasteFromClipboard } from '../clipboard/pasteFromClipboard.ts';
import { OstrandSelectEvent } from '../core/OstrandSelectEvent.ts';
import { getWordAtPoint } from '../selection/lineEdges.ts';
import * as actions from './actions.ts';
import { execCommand } from './execCommand.ts';

/** Does what an entry of the menu says. */
export function runMenuAction({ type }: Action, controller: EngineController): boolean {
  switch (type) {
    case actions.ACTION_COPY:
      execCommand('copy', controller);
      return true;
    case actions.ACTION_CUT:
      execCommand('cut', controller);
      return true;
    case actions.ACTION_PASTE:
      void pasteFromClipboard(controller);
      return true;
    case actions.ACTION_PASTE_MATCH:
      void pasteFromClipboard(controller, 'match');
      return true;
    case actions.ACTION_PASTE_TEXT:
      void pasteFromClipboard(controller, 'text');
      return true;
    case actions.ACTION_DELETE:
      if (!controller.readOnly) controller.command('del');
      return true;
    case actions.ACTION_SELECT: {
      // The word is looked up at the focus, not at the pointer. If none is found, the selection
      // stays and the action still counts as handled.
      const selection = getWordAtPoint(controller.value.selection.focus, controller);
      const trigger = SelectionTrigger.MultipleClick;
      if (selection) {
        controller.run('onOstrandSelect', new OstrandSelectEvent({ selection, trigger }));
      }
      return true;
    }
    default:
      return false;
  }
}
