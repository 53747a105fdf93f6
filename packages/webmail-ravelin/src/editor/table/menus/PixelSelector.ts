/*
 * Lets a size in whole pixels be picked from a menu. The value is a string of digits such as `3`,
 * and only the texts shown add the unit.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { booleanFieldMix } from '../../../form/booleanFieldMix.ts';
import { LabelSelector, type LabelSelectorConfig } from '../../../form/LabelSelector.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import { BooleanSelectionMenuList } from '../../../menus/SelectionMenuList.ts';

/**
 * The index runs from 0 to 5 for a length of 6, so the last item is `5px`.
 */
const pixelItems = () =>
  Array.from({ length: 6 }, (_, n) => ({ text: `${n}px`, value: String(n) }));

export class PixelMenu extends Menu {
  static override className = 'PixelMenu';

  constructor(config: MenuConfig = {}) {
    const args = {
      cfg_items: pixelItems(),
      cfg_icon_class: BooleanSelectionMenuList.defaultIconClass,
    };
    super(extend(config, { cfg_component: { type: BooleanSelectionMenuList, args } }));
  }
}

/** From 0 to 5 pixels. */
export class PixelSelector extends LabelSelector {
  static override className = 'PixelSelector';

  constructor(config: LabelSelectorConfig) {
    super(
      extend(config, {
        cfg_default_value: '0',
        // Has to write a value the way `pixelItems` does, so that the field shows the same text as
        // the chosen item: `3` becomes `3px`.
        cfg_convert_label_func: (value: unknown) => `${value}px`,
        cfg_menu_config: { type: PixelMenu },
      }),
    );
  }
}

/** A pixel selector that a check box switches on. */
export class BooleanPixelSelector extends createClass({
  Extends: PixelSelector,
  Implements: [booleanFieldMix],
}) {
  static override className = 'BooleanPixelSelector';
}
