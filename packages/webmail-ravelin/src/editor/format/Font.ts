/*
 * Adds the commands and toolbar controls for text colour, background, size, family, underline,
 * strikethrough and a border around text. Buttons, selectors and the underline shortcut all go
 * through editor commands, which change the selection inside formatSelection and then merge
 * neighbouring elements. The states and values shown in the toolbar are read back from the styles
 * in the document, so nothing has to be kept in step with it.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { getStyle, isElement } from '../../dom/domUtils.ts';
import { fontColorMenuButton, labelSelectorButton } from '../../templates/editorChrome.ts';
import * as domHelper from '../dom/domHelper.ts';
import { commandButton } from '../toolbar/commandButton.ts';
import type { FontFamilyItem } from '../toolbar/menus/fontFamilies.ts';
import { ToolbarFontColorButton } from '../toolbar/ToolbarFontColorButton.ts';
import {
  ToolbarFontFamilySelector,
  type ToolbarFontFamilySelectorConfig,
  ToolbarFontSizeSelector,
  type ToolbarFontSizeSelectorConfig,
} from '../toolbar/ToolbarSelectors.ts';
import type { Editor, EditorCommand, EditorSelection } from '../types.ts';
import {
  applyInlineStyle,
  clearInlineFormat,
  findFormatElement,
  formatSelection,
  type InlineFormat,
  readCommonStyle,
} from './inlineFormat.ts';
import { mergesibling } from './mergeSpans.ts';

/**
 * These options join the editor's configuration by declaration merging. addButtons reads them from
 * the editor itself and hands them to the two selectors.
 */
declare module '../types.ts' {
  interface EditorConfig {
    cfg_font_family_list?: readonly FontFamilyItem[];
    /** Offers to make a font the default one. The editor then fires `ChangeDefaultSettings`. */
    cfg_show_font_settings?: boolean | 0 | 1;
  }
}

/**
 * The property is the style that a command sets, and fontAttribute names its counterpart on old
 * font elements. Those have none for a background.
 */
const valueCommands = {
  forecolor: { property: 'color', fontAttribute: 'color' },
  backcolor: { property: 'background-color' },
  fontsize: { property: 'font-size', fontAttribute: 'size' },
  fontfamily: { property: 'font-family', fontAttribute: 'face' },
} satisfies Record<string, InlineFormat>;

/**
 * The first tag is the one that gets inserted. The line must be spelt as in text-decoration-line,
 * because the state is found by looking for it there.
 */
const decorationCommands = {
  underline: { tags: ['u', 'ins'], line: 'underline' },
  strikethrough: { tags: ['s', 'strike', 'del'], line: 'line-through' },
} satisfies Record<string, InlineFormat>;

const border: InlineFormat = { property: 'border' };
/**
 * Without a colour of its own, the border takes that of the text.
 */
const borderStyle = '1px solid';

/** The look of characters: colours, size, family and decorations. */
export class Font extends BaseObject {
  static override className = 'Font';

  initPlugin(editor: Editor): void {
    for (const [name, format] of Object.entries(valueCommands)) {
      editor.commands[name] = createValueCommand(format);
    }
    for (const [name, format] of Object.entries(decorationCommands)) {
      editor.commands[name] = createDecorationCommand(format);
    }
    editor.commands.fontborder = fontBorderCommand;
    addButtons(editor);
    const keyNav = editor.getKeyNav();
    keyNav.addShortcut('ctrl+u', 'underline');
    keyNav.on('KeyCommand', ({ command, evt }) => {
      if (command !== 'underline') return;
      evt.preventDefault();
      editor.execCommand('underline');
    });
  }
}

/**
 * A missing value becomes an empty string, which removes the format instead of setting it.
 */
function createValueCommand(format: InlineFormat & { property: string }): EditorCommand {
  return {
    needFocus: 1,
    execCommand(command, value) {
      execFontCommandIfSelected(this, command, format, String(value ?? ''));
    },
    queryCommandValue(command) {
      if (command === 'fontsize') {
        return roundFontSize(getStartStyleIfSelected(this, 'font-size'));
      }
      return getStartStyleIfSelected(this, format.property);
    },
  };
}

/** Gives the selected text a value, or takes the present one away when that is empty or `transparent`. */
export function execFontCommandIfSelected(
  editor: Editor,
  command: string,
  format: InlineFormat,
  value: string,
): void {
  formatSelection(editor, (range) => {
    // The value none comes from the border command when it switches the border off.
    if (value && value !== 'transparent' && value !== 'none') {
      applyInlineStyle(range, format, value);
    } else {
      clearInlineFormat(range, format);
    }
    mergesibling(range, command, value);
  });
}

function createDecorationCommand(format: InlineFormat & { line: string }): EditorCommand {
  const [tagName = 'span'] = format.tags ?? [];
  return {
    needFocus: 1,
    execCommand(command) {
      // The state has to be known before the clearing below, which would make each active line
      // look switched off.
      const isOn = this.queryCommandState(command) === 1;
      formatSelection(this, (range) => {
        // Clearing comes first in both directions. If only a later part of the selection is
        // underlined, the command counts as off, and the whole selection ends up under one new
        // line.
        clearInlineFormat(range, format);
        if (!isOn) range.applyInlineStyle(tagName);
        mergesibling(range, command);
      });
    },
    queryCommandState() {
      // Forced, so that the button also shows a state for selected cells. The result may name
      // several lines, as in "underline line-through", hence the search within it.
      return queryTextDecorationIfSelected(this, true).includes(format.line) ? 1 : 0;
    },
  };
}

const fontBorderCommand: EditorCommand = {
  needFocus: 1,
  execCommand(command, value) {
    const isOn = this.queryCommandState(command) === 1;
    // A given value wins over toggling. Without one, an existing border gives none and a missing
    // one gives the default style.
    const newValue = value ?? (isOn ? 'none' : borderStyle);
    execFontCommandIfSelected(this, command, border, String(newValue));
  },
  queryCommandState() {
    const start = findFormatElement(this.selection);
    // Looks at inline styles only, so a border from a style sheet doesn't count. If the nearest
    // element with a border is a block, such as a paragraph, the border isn't one around text and
    // the state is 0.
    const bordered = domHelper.findParent(start, (element) => element.style.borderStyle, true);
    return bordered && !domHelper.isBlockElm(bordered) ? 1 : 0;
  },
};

/** The computed value where the selection starts, if it lies in one element. */
export function getStartStyleIfSelected(editor: Editor, property: string): string | undefined {
  const { selection } = editor;
  // Selected cells have no single start element to read from.
  if (selection.getSelectedRanges().length > 0) return undefined;
  const start = selection.getStart();
  // A selection that ends in another element gives undefined, even if both have the same value.
  return start && start === selection.getEnd() ? getStyle(start, property) : undefined;
}

/**
 * Rounds to whole pixels: 13.3333px, which is 10pt, becomes 13px. Zero and text that isn't a
 * number come back as the numbers 0 and NaN, without a unit.
 */
function roundFontSize(fontSize: string | undefined): string | number | undefined {
  if (fontSize === undefined) return undefined;
  const size = Number.parseFloat(fontSize);
  return size ? `${Math.round(size)}px` : size;
}

/** The lines at or above a node, up to its block; `none` without any. */
export function queryTextDecoration(node: Node | null): string {
  const lines = new Set<string>();
  // Decorations are drawn across descendants but not inherited as a computed value: a span inside
  // an underlined element reports none. So each ancestor has to be asked.
  for (let parent = node; parent; parent = parent.parentNode) {
    // The block itself is left out, so a line set on a whole paragraph isn't reported.
    if (domHelper.isBlockElm(parent) || domHelper.isBody(parent)) break;
    // Every link is underlined, which says nothing about its text.
    if (!isElement(parent) || (parent.tagName === 'A' && !parent.style.textDecorationLine))
      continue;
    const decoration = getStyle(parent, 'text-decoration-line');
    // One element can have several lines, separated by spaces, and the set keeps those that repeat
    // further up from being listed twice.
    for (const line of decoration.split(' ')) if (line && line !== 'none') lines.add(line);
  }
  return [...lines].join(' ') || 'none';
}

/** In selected cells, the decoration of the first one, but only with `isForced`. */
export function queryTextDecorationIfSelected(
  editor: { selection: EditorSelection },
  isForced?: boolean,
): string {
  const { selection } = editor;
  // The empty string differs from none: it means that no decoration was looked up.
  if (selection.getSelectedRanges().length > 0 && !isForced) return '';
  return queryTextDecoration(findFormatElement(selection));
}

function addButtons(editor: Editor): void {
  const simple = [
    ['underline', 'editor.underline'],
    ['strikethrough', 'editor.strikethrough'],
    ['fontborder', 'editor.font.border'],
  ] as const;
  for (const [name, titleKey] of simple) {
    editor.addButton(commandButton(editor, { name, iconCls: `e_i_${name}`, titleKey }));
  }

  // Name, title, default colour and whether transparent may be chosen. Only the background offers
  // that, and its command then takes the colour away.
  const colors = [
    ['forecolor', 'editor.font.color', '#E5352B', 0],
    ['backcolor', 'editor.font.background', '#FFEB66', 1],
  ] as const;
  for (const [name, titleKey, cfg_default_value, cfg_allow_transparent] of colors) {
    editor.addButton({
      name,
      cfg_component_html: fontColorMenuButton({ name, titleKey, iconCls: `e_i_${name}` }),
      cfg_component_type: ToolbarFontColorButton,
      cfg_component_args: {
        cfg_default_value,
        cfg_allow_transparent,
        onChangeFontColor: ({ value }: { value: string }) => void editor.execCommand(name, value),
      },
    });
  }

  const { cfg_font_family_list, cfg_show_font_settings } = editor;
  const onChangeDefaultSettings = (data: unknown) =>
    void editor.fire('ChangeDefaultSettings', data);
  const familyArgs: Partial<ToolbarFontFamilySelectorConfig> = {
    cfg_font_family_list,
    cfg_show_font_settings,
    onChangeFontFamily: ({ value }) => void editor.execCommand('fontfamily', value),
    onChangeDefaultSettings,
    // A method and not an arrow function, because this has to be the selector whose value is set.
    // The same goes for the size selector below.
    onNodeChange() {
      this.setValue(readCommonStyle(editor.selection, 'font-family'));
    },
  };
  editor.addButton({
    name: 'fontfamily',
    cfg_component_html: labelSelectorButton({
      name: 'fontfamily',
      titleKey: 'editor.font.family',
      cls: 'e_editor_toolbar_font_family',
    }),
    cfg_component_type: ToolbarFontFamilySelector,
    cfg_component_args: familyArgs,
  });
  const sizeArgs: Partial<ToolbarFontSizeSelectorConfig> = {
    cfg_show_font_settings,
    // The label shows the bare number, 16 for 16px, and stays empty without a value.
    cfg_convert_label_func: (value) => String(value ?? '').replace('px', ''),
    onChangeFontSize: ({ value }) => void editor.execCommand('fontsize', value),
    onChangeDefaultSettings,
    onNodeChange() {
      // Rounded like the command's value, so that both report the same size.
      this.setValue(roundFontSize(readCommonStyle(editor.selection, 'font-size')));
    },
  };
  editor.addButton({
    name: 'fontsize',
    cfg_component_html: labelSelectorButton({ name: 'fontsize', titleKey: 'editor.font.size' }),
    cfg_component_type: ToolbarFontSizeSelector,
    cfg_component_args: sizeArgs,
  });
}
