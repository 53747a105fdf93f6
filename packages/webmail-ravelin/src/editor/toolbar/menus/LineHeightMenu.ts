/*
 * Offers line heights in a menu whose content is a selection list. Value and text are the same
 * number without a unit, which CSS takes as a multiple of the font size.
 */
import { extend } from '../../../class/extend.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import { BooleanSelectionMenuList } from '../../../menus/SelectionMenuList.ts';

const lineHeights = ['1', '1.5', '1.75', '2', '3', '4', '5'];

export class LineHeightMenu extends Menu {
  static override className = 'LineHeightMenu';

  constructor(config: MenuConfig = {}) {
    const args = {
      cfg_items: lineHeights.map((value) => ({ value, text: value })),
      cfg_icon_class: BooleanSelectionMenuList.defaultIconClass,
    };
    super(extend(config, { cfg_component: { type: BooleanSelectionMenuList, args } }));
  }
}
