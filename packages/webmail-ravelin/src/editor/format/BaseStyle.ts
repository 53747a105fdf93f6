/*
 * Adds bold and italic to the editor, each with a command, a toolbar button and a shortcut. Clicks
 * and keys end in the same command, which reads the computed style where the selection starts,
 * clears the format and then sets it anew if needed. No state is stored: whether a format is on is
 * read from the document each time.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { getStyle } from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import { commandButton } from '../toolbar/commandButton.ts';
import type { Editor, EditorCommand } from '../types.ts';
import {
  applyInlineStyle,
  clearInlineFormat,
  findFormatElement,
  formatSelection,
  type InlineFormat,
} from './inlineFormat.ts';
import { mergesibling } from './mergeSpans.ts';

interface BaseStyleFormat extends InlineFormat {
  tags: readonly [string, string];
  property: string;
  isActive(computedValue: string): boolean;
}

const formats: Record<string, BaseStyleFormat> = {
  bold: {
    tags: ['b', 'strong'],
    property: 'font-weight',
    // A weight of 600 counts as bold, 500 doesn't.
    isActive: (weight) => Number(weight) >= 600,
  },
  italic: {
    tags: ['i', 'em'],
    property: 'font-style',
    isActive: (style) => style !== 'normal',
  },
};

/** Bold and italic. */
export class BaseStyle extends BaseObject {
  static override className = 'BaseStyle';

  initPlugin(editor: Editor): void {
    const keyNav = editor.getKeyNav();
    for (const [name, format] of Object.entries(formats)) {
      editor.commands[name] = createToggleCommand(format);
      const titleKey = `editor.${name}`;
      editor.addButton(commandButton(editor, { name, iconCls: `e_i_${name}`, titleKey }));
      // The first letter makes the shortcut, ctrl+b or ctrl+i, so a further format needs another
      // initial.
      keyNav.addShortcut(`ctrl+${name[0]}`, name);
    }
    keyNav.on('KeyCommand', ({ command, evt }) => {
      // Commands of other plugins arrive here too, such as underline.
      if (!(command in formats)) return;
      evt.preventDefault();
      editor.execCommand(command);
    });
  }
}

function createToggleCommand(format: BaseStyleFormat): EditorCommand {
  const isActive = (element: Element | null) =>
    !!element && format.isActive(getStyle(element, format.property));
  return {
    needFocus: 1,
    execCommand(command) {
      // Read before the change, because clearing removes what the state is read from.
      const isOn = this.queryCommandState(command) === 1;
      formatSelection(this, (range) => {
        clearInlineFormat(range, format);
        // Clearing may not switch the format off, as surrounding styles can still set it, so the
        // style is read again.
        const isStillOn = isActive(domHelper.findParent(range.startContainer, null, true));
        if (!isOn && !isStillOn) range.applyInlineStyle(format.tags[0]);
        // A heading is bold by itself.
        if (isOn && isStillOn) applyInlineStyle(range, format, 'normal');
        mergesibling(range, command);
      });
    },
    queryCommandState() {
      return isActive(findFormatElement(this.selection)) ? 1 : 0;
    },
  };
}
