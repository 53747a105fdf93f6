/*
 * Adds a command and a button that switch the first-line indent of paragraphs on and off. The
 * change itself is handed to the `paragraph` command as a style.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { commandButton } from '../toolbar/commandButton.ts';
import type { ToolbarButton } from '../toolbar/ToolbarButtonMix.ts';
import type { Editor } from '../types.ts';

declare module '../types.ts' {
  interface EditorConfig {
    /** The indent of a first line, as a CSS length; `2em` by default. */
    cfg_default_indent?: string;
  }
}

const indentedTags = /^(div|p|h[1-6])$/i;

/** Indents the first line of paragraphs. */
export class TextIndent extends BaseObject {
  static override className = 'TextIndent';

  initPlugin(editor: Editor): void {
    editor.commands.textindent = {
      needFocus: 1,
      execCommand() {
        const isIndented = this.queryCommandValue('textindent') === 1;
        const indent = isIndented ? '0em' : this.cfg_default_indent || '2em';
        // The `div` applies only to blocks that can't keep their tag; a heading stays one because
        // attributes are passed along.
        return this.execCommand('paragraph', 'div', { style: `text-indent:${indent}` });
      },
      queryCommandState() {
        return this.selection.hasSelectedRange() ? -1 : 0;
      },
      queryCommandValue() {
        const path = this.selection.getStartElementPath();
        const block = path.find(({ tagName }) => indentedTags.test(tagName));
        // `2em` parses to 2 and gives 1. `0em` gives 0, and so does a missing indent, which parses
        // to `NaN`.
        return Number.parseInt(block?.style.textIndent ?? '', 10) ? 1 : 0;
      },
    };
    const button = commandButton(editor, {
      name: 'textindent',
      iconCls: 'e_i_textindent',
      titleKey: 'editor.text.indent',
    });
    editor.addButton({
      ...button,
      cfg_component_args: {
        ...button.cfg_component_args,
        // Stands behind the spread, so it takes the place of a handler of the same name from
        // `commandButton`.
        onNodeChange(this: ToolbarButton) {
          this.setDisabled(editor.queryCommandState('textindent') === -1);
          this.setActive(editor.queryCommandValue('textindent'));
        },
      },
    });
  }
}
