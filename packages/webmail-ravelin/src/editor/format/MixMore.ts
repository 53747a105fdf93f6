/*
 * Registers the `horizontal` command with its button, and a menu button that runs other commands
 * by name. Just before the menu opens, the states of superscript and subscript are read from the
 * editor, and its remaining entries are cut down to those whose command exists. The menu thus
 * depends on other plugins only through the names of their commands.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { commonButton } from '../../templates/editorChrome.ts';
import type { ToolbarButton } from '../toolbar/ToolbarButtonMix.ts';
import { type MoreState, ToolbarMoreButton } from '../toolbar/ToolbarMoreButton.ts';
import type { Editor } from '../types.ts';

const horizontalRule =
  '<hr style="height:2px;overflow:hidden;padding:0;background-color:#e7e7e7;border:none;margin:12px 0"/>';

const otherItems = [
  { value: 'fontborder', textKey: 'editor.font.border', iconClass: 'e_i_fs16 e_i_fontborder' },
  { value: 'source', textKey: 'editor.source', iconClass: 'e_i_fs16 e_i_source' },
];

/** Horizontal lines, and a menu of commands that are needed now and then. */
export class MixMore extends BaseObject {
  static override className = 'MixMore';

  initPlugin(editor: Editor): void {
    editor.commands.horizontal = {
      needFocus: 1,
      execCommand() {
        return this.execCommand('inserthtml', horizontalRule);
      },
      queryCommandState() {
        // With text selected, -1 reports the command as unavailable; 0 means available but not
        // switched on.
        return this.selection.hasSelectedRange() ? -1 : 0;
      },
    };
    editor.addButton({
      name: 'horizontal',
      cfg_component_html: commonButton({
        name: 'horizontal',
        iconCls: 'e_i_hr',
        titleKey: 'editor.insert.horizontal',
      }),
      cfg_component_args: { onClick: () => void editor.execCommand('horizontal') },
    });
    editor.addButton({
      name: 'more',
      cfg_component_html: commonButton({
        name: 'more',
        iconCls: 'e_i_more',
        titleKey: 'editor.insert.more',
      }),
      cfg_component_type: ToolbarMoreButton,
      cfg_component_args: {
        onBeforeOpen: () => readMoreState(editor),
        // Filtered at each call, not when the plugin starts, so a command that is registered later
        // is still offered.
        getOtherItems: () => otherItems.filter(({ value }) => editor.hasCommand(value)),
        onItemClick: ({ value }: { value?: string }) => {
          if (value) editor.execCommand(value);
        },
        onNodeChange(this: ToolbarButton) {
          this.setDisabled(editor.selection.hasSelectedRange());
        },
      },
    });
  }
}

function readMoreState(editor: Editor): MoreState {
  // A key stays absent if its command isn't registered, which keeps a missing command apart from
  // one that is merely off.
  const state: MoreState = {};
  if (editor.hasCommand('superscript')) {
    state.superscriptState = editor.queryCommandState('superscript');
  }
  if (editor.hasCommand('subscript')) {
    state.subscriptState = editor.queryCommandState('subscript');
  }
  return state;
}
