/*
 * Creates one toggle command and one button for each entry of `tagNames`. Both commands clear both
 * tags before applying their own, which keeps the two formats from nesting in each other.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import * as domHelper from '../dom/domHelper.ts';
import { commandButton } from '../toolbar/commandButton.ts';
import type { Editor, EditorCommand } from '../types.ts';
import { clearInlineFormat, findFormatElement, formatSelection } from './inlineFormat.ts';

const tagNames = { superscript: 'sup', subscript: 'sub' };

/** Superscript and subscript. One replaces the other. */
export class SuperSub extends BaseObject {
  static override className = 'SuperSub';

  initPlugin(editor: Editor): void {
    for (const [name, tagName] of Object.entries(tagNames)) {
      editor.commands[name] = createToggleCommand(tagName);
      const titleKey = `editor.${name}`;
      editor.addButton(commandButton(editor, { name, iconCls: `e_i_${name}`, titleKey }));
    }
  }
}

function createToggleCommand(tagName: string): EditorCommand {
  return {
    needFocus: 1,
    execCommand(command) {
      // Read before the formatting, as clearing removes the very tag that this state depends on.
      const isOn = this.queryCommandState(command) === 1;
      formatSelection(this, (range) => {
        // On the `2` of `H<sup>2</sup>O`, `subscript` first removes the `sup` and then applies
        // `sub`; run again, it only clears.
        clearInlineFormat(range, { tags: Object.values(tagNames) });
        if (!isOn) range.applyInlineStyle(tagName);
      });
    },
    queryCommandState() {
      const start = findFormatElement(this.selection);
      return domHelper.findParentByTagName(start, tagName, true) ? 1 : 0;
    },
  };
}
