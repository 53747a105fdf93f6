import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import * as domUtils from '../dom/domUtils.ts';
import { AbstractSelection, type Key } from '../selection/AbstractSelection.ts';
import { BooleanSelection, type BooleanSelectionMembers } from '../selection/BooleanSelection.ts';
import { MenuList, type MenuListConfig } from './MenuList.ts';

export interface SelectionMenuListConfig extends MenuListConfig {
  cfg_select_on?: string;
  /** A click on an item's check box is also one on the item. */
  cfg_select_as_click?: boolean | 0 | 1;
  /** A click on an item selects it, instead of firing `ClickItem`. */
  cfg_click_as_select?: boolean | 0 | 1;
}

/** A menu list whose items can be selected. */
export class SelectionMenuList extends createClass({
  Extends: MenuList,
  Implements: [AbstractSelection],
}) {
  static override className = 'SelectionMenuList';

  declare cfg_select_as_click: SelectionMenuListConfig['cfg_select_as_click'];
  declare cfg_click_as_select: SelectionMenuListConfig['cfg_click_as_select'];

  constructor(config: SelectionMenuListConfig) {
    super(config);
  }

  scrollItemIntoView(key: Key, container?: HTMLElement | null): void {
    const node = this.getItemNodeByPrimaryValue(key);
    if (node) domUtils.scrollIntoView(node, container ?? this.el);
  }

  override domClickHandler(value: string, node: HTMLElement): void {
    const isSelect = value === 'select';
    if (!isSelect && !(value === 'itemclick' && this.cfg_click_as_select)) {
      super.domClickHandler(value, node);
      return;
    }
    const key = this.findListItemValue(isSelect ? node : (this.findListItemNode(node) ?? node));
    if (key === null) return;
    this.click(key);
    if (isSelect && this.cfg_select_as_click) super.domClickHandler('itemclick', node);
    else this.fire('SelectItem', key);
  }
}

export interface BooleanSelectionMenuListConfig
  extends SelectionMenuListConfig,
    Pick<BooleanSelectionMembers, 'cfg_keep_value'> {}

/** A menu list with one selected item, or with several if `cfg_single` is 0. */
export class BooleanSelectionMenuList extends createClass({
  Extends: SelectionMenuList,
  Implements: [BooleanSelection],
}) {
  static override className = 'BooleanSelectionMenuList';
  /** Marks the selected item with a dot, as `cfg_icon_class`. */
  static defaultIconClass = 'e_i_fs12 e_i_m_gray_dot e_m_dot_display e_m_dot_pos';

  constructor(config: BooleanSelectionMenuListConfig) {
    super(extend(config, { cfg_single: 1 as const }));
  }
}
