/*
 * Registers the removeformat command and its toolbar button. The command announces the range with
 * an event and then leaves the work to clearFormat. The button runs it once for each selected
 * range it is given, or once without a range if there are none.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { commonButton } from '../../templates/editorChrome.ts';
import { ToolbarCommonButton } from '../toolbar/ToolbarCommonButton.ts';
import type { Editor, EditorPlugin, EditorRange } from '../types.ts';
import { clearFormat } from './clearFormat.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** The range that is about to lose its format. */
    BeforeExecRemoveFormat: EditorRange;
  }
}

/** Clears the format of the selected text. */
export class RemoveFormat extends BaseObject implements EditorPlugin {
  static override className = 'RemoveFormat';

  initPlugin(editor: Editor): void {
    editor.commands.removeformat = {
      execCommand(
        _name,
        range?: EditorRange | null,
        tags?: readonly string[],
        style?: string,
        attributes?: readonly string[],
        notIncludeA?: boolean,
      ) {
        const selected = range ?? this.selection.getRange();
        // Returns before the event, so listeners never hear of a caret.
        if (selected.collapsed) return;
        this.fire('BeforeExecRemoveFormat', selected);
        // A listener may have changed the selection.
        const target = range ?? this.selection.getRange();
        clearFormat(target, { tags, style, attributes, notIncludeA });
        // Only the user's own selection is set again; a range from the caller leaves the selection
        // alone.
        if (!range) target.select(true);
      },
    };
    const name = 'removeformat';
    editor.addButton({
      name,
      cfg_component_html: commonButton({
        name,
        iconCls: 'e_i_removeformat',
        titleKey: 'editor.clear.format',
      }),
      cfg_component_type: ToolbarCommonButton,
      cfg_component_args: {
        onClick() {
          const cells = editor.selection.getSelectedRanges();
          for (const cell of cells) editor.execCommand('removeformat', cell);
          // Without a range the command falls back on the current selection.
          if (cells.length === 0) editor.execCommand('removeformat');
        },
      },
    });
  }
}
