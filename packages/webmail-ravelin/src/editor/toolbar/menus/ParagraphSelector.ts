/*
 * Lets the user choose the block format of a paragraph, with a tag as the value. The label and the
 * menu both draw on paragraphList: the label is the text of the entry with that tag, and showMenu
 * puts a selection list of the same entries into a plain Menu.
 */
import { extend } from '../../../class/extend.ts';
import { LabelSelector, type LabelSelectorConfig } from '../../../form/LabelSelector.ts';
import { getMessage } from '../../../i18n/ravelinI18next.ts';
import { Menu } from '../../../menus/Menu.ts';
import { BooleanSelectionMenuList } from '../../../menus/SelectionMenuList.ts';
import type { ListItem } from '../../../templates/menuItems.ts';
import { showFontMenu } from './showFontMenu.ts';

export type ParagraphSelectorConfig = LabelSelectorConfig;

/** Block formats by tag, each shown in a size like its own. */
const paragraphList: readonly ListItem[] = [
  { value: 'div', textKey: 'editor.paragraph.normal' },
  ...[24, 20, 18, 16, 14, 12].map((size, index) => ({
    value: `h${index + 1}`,
    textKey: `editor.paragraph.heading${index + 1}`,
    style: `font-size:${size}px;font-weight:bold;`,
  })),
];

/** Chooses between plain text and the levels of headings. Its value is a tag. */
export class ParagraphSelector extends LabelSelector {
  static override className = 'ParagraphSelector';

  constructor(config: ParagraphSelectorConfig) {
    super(
      extend(config, {
        // The comparison is exact: `h2` finds its heading, while `H2` or an unlisted tag such as
        // `p` finds none and hands undefined to getMessage.
        cfg_convert_label_func: (value: unknown) =>
          getMessage(paragraphList.find((item) => item.value === value)?.textKey),
      }),
    );
  }

  override showMenu(): unknown {
    // The entries are copied for each call, since paragraphList is shared by all selectors and a
    // list keeps its ids on its items.
    const args = {
      cfg_items: paragraphList.map((item) => ({ ...item })),
      cfg_icon_class: BooleanSelectionMenuList.defaultIconClass,
    };
    return showFontMenu(this, {
      type: Menu,
      args: { cfg_component: { type: BooleanSelectionMenuList, args } },
    });
  }
}
