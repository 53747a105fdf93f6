/*
 * Shows the font sizes in a selection list and fires ClickItem with the chosen entry. The sizes
 * come from the shared fontSizeList and can't be configured. The menu hands the picker a single
 * setting, the one for the default font entry, and whoever opened it can mark the present size
 * with select.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { Component, type ComponentConfig } from '../../../component/Component.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import { BooleanSelectionMenuList } from '../../../menus/SelectionMenuList.ts';
import { splitter } from '../../../menus/splitter.ts';
import type { Key } from '../../../selection/AbstractSelection.ts';
import { fontSizeItemTpl, type ListItem } from '../../../templates/menuItems.ts';
import { fontSizeMenuTpl } from '../../../templates/menus.ts';
import { FontPickerSettings, type FontPickerSettingsMembers } from './FontPickerSettings.ts';

/**
 * The size serves as value, description and style, so `18px` also gives `font-size:18px;`. Without
 * a textKey of its own, an entry gets the common size label.
 */
const fontSizeItem = (value: string, textKey = 'editor.font.size.label'): ListItem => ({
  textKey,
  desc: value,
  value,
  style: `font-size:${value};`,
});

/** The default size, and then the others. */
export const fontSizeList: ListItem[] = [
  fontSizeItem('14px', 'editor.font.size.default'),
  splitter(),
  ...['10px', '12px', '13px', '16px', '18px', '20px', '24px', '32px', '48px'].map((value) =>
    fontSizeItem(value),
  ),
];

export class FontSizePicker extends createClass({
  Extends: Component,
  Implements: [FontPickerSettings],
}) {
  static override className = 'FontSizePicker';

  /**
   * Null after dispose, hence the optional call in select. `declare` creates no field that could
   * reset the list once the base constructor returns.
   */
  declare private list: BooleanSelectionMenuList | null;

  constructor(config: ComponentConfig & FontPickerSettingsMembers) {
    super(config);
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    const list = new BooleanSelectionMenuList({
      cfg_dom_node: domUtils.find(this.el, '.e_font_sizelist_wrap'),
      // A list keeps its ids on its items.
      cfg_items: fontSizeList.map((item) => ({ ...item })),
      cfg_render_handler: fontSizeItemTpl,
    });
    list.on('ClickItem', (item) => void this.fire('ClickItem', item));
    // Kept for select and getSizeList, besides being registered as a child.
    this.list = this.registerChild(list);
  }

  getSizeList(): BooleanSelectionMenuList | null {
    return this.list;
  }

  select(key: Key): void {
    this.list?.select(key);
  }

  override dispose(): void {
    // Dropped first, so that select has no effect from here on.
    this.list = null;
    super.dispose();
  }
}

export type FontSizeMenuConfig = MenuConfig & FontPickerSettingsMembers;

export class FontSizeMenu extends Menu {
  static override className = 'FontSizeMenu';

  constructor(config: FontSizeMenuConfig = {}) {
    // Taken from the config, because `this` can't be used before `super` has returned.
    const args = { cfg_show_font_settings: config.cfg_show_font_settings };
    super(
      extend(config, {
        cfg_component: { type: FontSizePicker, args },
        cfg_content_render: fontSizeMenuTpl,
      }),
    );
  }
}
