import { BaseObject } from '../../class/BaseObject.ts';
import { find, getStyle, replaceClass, transTextAlign } from '../../dom/domUtils.ts';
import { menuButton } from '../../templates/editorChrome.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { ToolbarButton } from '../toolbar/ToolbarButtonMix.ts';
import { justifyDefine, ToolbarJustifyButton } from '../toolbar/ToolbarChoiceButtons.ts';
import type { Editor, EditorCommand } from '../types.ts';
import { changeSelectedBlocks } from './selectedBlocks.ts';

/** The alignment of paragraphs. */
export class Justify extends BaseObject {
  static override className = 'Justify';

  initPlugin(editor: Editor): void {
    for (const { cmd, value } of justifyDefine()) editor.commands[cmd] = createAlignCommand(value);
    let shown = 'e_i_alignleft';
    editor.addButton({
      name: 'justify',
      cfg_component_html: menuButton({
        name: 'justify',
        iconCls: shown,
        titleKey: 'editor.alignment',
      }),
      cfg_component_type: ToolbarJustifyButton,
      cfg_component_args: {
        onBeforeOpen: () => queryAlignment(editor),
        onItemClick: ({ cmd }: { cmd: string }) => void editor.execCommand(cmd),
        onNodeChange(this: ToolbarButton) {
          const icon = find(this.el, '.e_editor_toolbar_m_i');
          const current = `e_i_align${queryAlignment(editor)}`;
          if (icon) replaceClass(icon, shown, current);
          shown = current;
        },
      },
    });
  }
}

function createAlignCommand(value: string): EditorCommand {
  return {
    needFocus: 1,
    execCommand() {
      changeSelectedBlocks(this, (blocks) => {
        for (const block of blocks) {
          block.removeAttribute('align');
          block.style.textAlign = value;
        }
      });
    },
    queryCommandState() {
      return queryAlignment(this) === value ? 1 : 0;
    },
  };
}

function queryAlignment({ selection }: Editor): string {
  const block = domHelper.findParent(selection.getStart(), domHelper.isBlockElm, true);
  return block ? transTextAlign(getStyle(block, 'text-align')) : 'left';
}
