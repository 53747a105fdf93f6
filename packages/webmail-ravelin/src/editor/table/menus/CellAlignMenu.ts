/*
 * Offers the nine combinations of vertical and horizontal alignment as items of a menu. Each
 * item's value joins the two parts, as in `middle_center`, and its icon class and its label for
 * screen readers are made from the same parts.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { getMessage } from '../../../i18n/ravelinI18next.ts';
import { FloatingSelectBox } from '../../../menus/FloatingSelectBox.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import {
  BooleanSelectionMenuList,
  type BooleanSelectionMenuListConfig,
} from '../../../menus/SelectionMenuList.ts';
import { cellAlignItemTpl, type ListItem } from '../../../templates/menuItems.ts';
import { cellAlignMenuTpl } from '../../../templates/menus.ts';

/**
 * The order of both arrays sets the order of the items, row by row: the sixth one is
 * `middle_right`.
 */
const rows = ['top', 'middle', 'bottom'];
const columns = ['left', 'center', 'right'];

/**
 * A function, so that each list gets item objects of its own.
 */
export const cellAlignItems = () =>
  rows.flatMap((valign) =>
    columns.map((align) => ({
      align,
      valign,
      value: `${valign}_${align}`,
      iconCls: `e_i e_i_cell_${valign}_${align}`,
    })),
  );

/** The nine places of a cell's content. */
export class CellAlignList extends createClass({
  Extends: BooleanSelectionMenuList,
  Implements: [FloatingSelectBox],
}) {
  static override className = 'CellAlignList';

  constructor(config: BooleanSelectionMenuListConfig) {
    super(
      extend(config, {
        cfg_items: cellAlignItems(),
        cfg_item_wrap_class: 'e_cell_align_items_wrap',
        cfg_render_handler: cellAlignItemTpl,
      }),
    );
  }

  override _createItem(item: ListItem): ListItem {
    const created = super._createItem(item);
    // The node exists only after the inherited method has run. For `top_left`, its label joins the
    // messages `editor.valign.top` and `editor.alignment.left` with a comma.
    const node = this.getItemNodeByPrimaryValue(String(item.value));
    const names = [`editor.valign.${item.valign}`, `editor.alignment.${item.align}`];
    node?.setAttribute('aria-label', names.map((key) => getMessage(key)).join(', '));
    return created;
  }
}

export class CellAlignMenu extends Menu {
  static override className = 'CellAlignMenu';

  constructor(config: MenuConfig = {}) {
    super(
      extend(config, {
        cfg_fixed_width: 1 as const,
        cfg_class_name: 'e_m_wrap e_cell_align_m_wrap',
        cfg_component: { type: CellAlignList },
        cfg_content_render: cellAlignMenuTpl,
      }),
    );
  }
}
