import { BaseObject } from '../../class/BaseObject.ts';
import { find, getStyle } from '../../dom/domUtils.ts';
import { commonButton } from '../../templates/editorChrome.ts';
import * as domHelper from '../dom/domHelper.ts';
import { ToolbarLineHeightButton } from '../toolbar/ToolbarChoiceButtons.ts';
import type { Editor } from '../types.ts';
import { changeSelectedBlocks } from './selectedBlocks.ts';

/** The line spacing of paragraphs. */
export class LineHeight extends BaseObject {
  static override className = 'LineHeight';

  initPlugin(editor: Editor): void {
    editor.commands.lineheight = {
      needFocus: 1,
      execCommand(_command, value) {
        changeSelectedBlocks(this, (blocks) => {
          for (const block of blocks) {
            for (const inner of find(block, '[style*=line-height]', true)) {
              domHelper.removeStyle(inner, 'line-height');
            }
            block.style.lineHeight = String(value);
          }
        });
      },
      queryCommandValue() {
        const start = this.selection.getStart();
        if (!start) return undefined;
        const ratio =
          Number.parseFloat(getStyle(start, 'line-height')) /
          Number.parseFloat(getStyle(start, 'font-size'));
        return ratio ? String(Number(ratio.toFixed(2))) : undefined;
      },
    };
    editor.addButton({
      name: 'lineheight',
      cfg_component_html: commonButton({
        name: 'lineheight',
        iconCls: 'e_i_lineheight',
        titleKey: 'editor.line.height',
      }),
      cfg_component_type: ToolbarLineHeightButton,
      cfg_component_args: {
        onBeforeOpen: () => editor.queryCommandValue('lineheight'),
        onItemClick: ({ value }: { value: string }) => {
          editor.execCommand('lineheight', value);
        },
      },
    });
  }
}
