/*
 * Registers the folding button's type and markup under one name with the editor. The toolbar
 * manager's class is handed over as a setting, and the editor through a function that the button
 * calls on each click.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { commonButton } from '../../templates/editorChrome.ts';
import type { Editor } from '../types.ts';
import { ToolbarCollapseButton } from './ToolbarCollapseButton.ts';
import { ToolbarManager } from './ToolbarManager.ts';

/** Offers the button from which the toolbar makes its groups. */
export class CollapseButton extends BaseObject {
  static override className = 'CollapseButton';

  initPlugin(editor: Editor): void {
    editor.addButton({
      name: 'collapsebutton',
      cfg_component_html: commonButton,
      cfg_component_type: ToolbarCollapseButton,
      cfg_component_args: {
        cfg_toolbar_manager_type: ToolbarManager,
        cfg_get_editor: () => editor,
      },
    });
  }
}
