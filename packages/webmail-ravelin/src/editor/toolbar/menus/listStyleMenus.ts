/*
 * Builds the two toolbar menus in which the user picks a bullet or a number style. A menu names
 * its gallery class in `cfg_component`; the gallery lists its styles and hands them to a shared
 * base, which adds the look of the items. All of this travels as configuration: a constructor
 * merges its own keys with the caller's through `extend` and passes the result to `super`.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { FloatingSelectBox } from '../../../menus/FloatingSelectBox.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import type { MenuListConfig } from '../../../menus/MenuList.ts';
import { BooleanSelectionMenuList } from '../../../menus/SelectionMenuList.ts';
import { bullistNumberItemTpl } from '../../../templates/menuItems.ts';
import { bullistNumberMenuTpl } from '../../../templates/menus.ts';

/** Pictures of list styles. The values are CSS list styles. */
class ListStyleGallery extends createClass({
  Extends: BooleanSelectionMenuList,
  Implements: [FloatingSelectBox],
}) {
  /**
   * The subclass has already put `cfg_items` into the config, so only what both galleries share is
   * added here.
   */
  constructor(config: MenuListConfig) {
    super(
      extend(config, {
        cfg_item_class: 'e_bullist_number_item',
        cfg_item_wrap_class: 'e_bullist_number_items_wrap',
        cfg_render_handler: bullistNumberItemTpl,
      }),
    );
  }
}

export class Bullist extends ListStyleGallery {
  static override className = 'Bullist';

  constructor(config: MenuListConfig) {
    // `circle`, for example, becomes the value `circle` with the icon class `e_i_list_circle`.
    const cfg_items = ['circle', 'disc', 'square'].map((value) => ({
      value,
      iconCls: `e_i e_i_fs30 e_i_list_${value}`,
    }));
    super(extend(config, { cfg_items }));
  }
}

export class NumberList extends ListStyleGallery {
  static override className = 'NumberList';

  constructor(config: MenuListConfig) {
    const styles = ['decimal', 'lower-alpha', 'lower-roman', 'upper-alpha', 'upper-roman'];
    // The value keeps its hyphen, as CSS needs it, while the class takes an underscore:
    // `lower-alpha` gives `e_i_list_lower_alpha`. `replace` with a string changes the first hyphen
    // only, which is enough for these names.
    const cfg_items = styles.map((value) => ({
      value,
      iconCls: `e_i e_i_img e_i_list_${value.replace('-', '_')}`,
    }));
    super(extend(config, { cfg_items }));
  }
}

export class BullistMenu extends Menu {
  static override className = 'BullistMenu';

  constructor(config: MenuConfig = {}) {
    super(
      extend(config, {
        cfg_component: { type: Bullist },
        cfg_fixed_width: 1 as const,
        cfg_class_name: 'e_m_wrap e_bullist_m_wrap',
        cfg_content_render: bullistNumberMenuTpl,
        cfg_content_render_args: {
          titleKey: 'editor.bullist.lib',
          selectBoxClass: 'e_bullist_selector',
        },
      }),
    );
  }
}

export class NumberListMenu extends Menu {
  static override className = 'NumberListMenu';

  constructor(config: MenuConfig = {}) {
    super(
      extend(config, {
        cfg_component: { type: NumberList },
        cfg_fixed_width: 1 as const,
        cfg_class_name: 'e_m_wrap e_number_m_wrap',
        cfg_content_render: bullistNumberMenuTpl,
        cfg_content_render_args: {
          titleKey: 'editor.number.list.lib',
          selectBoxClass: 'e_number_selector',
        },
      }),
    );
  }
}
