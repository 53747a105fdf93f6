/*
 * Shows font families in a selection list and fires ClickItem with the chosen entry. The menu
 * copies three settings from its config into the picker's arguments, and the picker builds its
 * list from them when it is initialized. Whoever opened the menu can mark the present font with
 * select and bring it into view with scrollItemIntoView.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { Component, type ComponentConfig } from '../../../component/Component.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import { BooleanSelectionMenuList } from '../../../menus/SelectionMenuList.ts';
import type { Key } from '../../../selection/AbstractSelection.ts';
import { fontFamilyItemTpl } from '../../../templates/menuItems.ts';
import { fontFamilyMenuTpl } from '../../../templates/menus.ts';
import { FontPickerSettings, type FontPickerSettingsMembers } from './FontPickerSettings.ts';
import { defaultFontStyle, type FontFamilyItem, fontFamilyList } from './fontFamilies.ts';

export interface FontFamilyPickerSettings extends FontPickerSettingsMembers {
  cfg_font_family_list?: readonly FontFamilyItem[] | null;
  /** Begins with the editor's default font. */
  cfg_show_default_font?: boolean | 0 | 1 | null;
}

export class FontFamilyPicker extends createClass({
  Extends: Component,
  Implements: [FontPickerSettings],
}) {
  static override className = 'FontFamilyPicker';

  declare cfg_font_family_list: FontFamilyPickerSettings['cfg_font_family_list'];
  declare cfg_show_default_font: FontFamilyPickerSettings['cfg_show_default_font'];
  /**
   * Null after dispose. A plain class field would be set up after the base constructor returns,
   * and could wipe out a list that initialize had stored by then.
   */
  declare private list: BooleanSelectionMenuList | null;

  constructor(config: ComponentConfig & FontFamilyPickerSettings) {
    super(config);
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    // A new array, because unshift would otherwise change the caller's list or the shared
    // fontFamilyList. Only null or undefined falls back to the shared one, so an empty list stays
    // empty.
    const items = [...(this.cfg_font_family_list ?? fontFamilyList)];
    if (this.cfg_show_default_font) items.unshift(createDefaultFontItem());
    const list = new BooleanSelectionMenuList({
      cfg_dom_node: domUtils.find(this.el, '.e_fontfamily_l_wrap'),
      // A list keeps its ids on its items.
      cfg_items: items.map((item) => ({ ...item })),
      cfg_render_handler: fontFamilyItemTpl,
    });
    // The whole item is passed on, not just its value. `void` drops the result of fire, so the
    // handler returns nothing to the list.
    list.on('ClickItem', (item) => void this.fire('ClickItem', item));
    this.list = this.registerChild(list);
  }

  getFamilyList(): BooleanSelectionMenuList | null {
    return this.list;
  }

  select(key: Key): void {
    this.list?.select(key);
  }

  scrollItemIntoView(key: Key): void {
    const scroller = domUtils.find(this.el, '.e_fontfamily_scroll_wrap');
    this.list?.scrollItemIntoView(key, scroller);
  }

  override dispose(): void {
    // Cleared before the base class tears the picker down, so that a later select meets null and
    // does nothing.
    this.list = null;
    super.dispose();
  }
}

export type FontFamilyMenuConfig = MenuConfig & FontFamilyPickerSettings;

export class FontFamilyMenu extends Menu {
  static override className = 'FontFamilyMenu';

  constructor(config: FontFamilyMenuConfig = {}) {
    const { cfg_font_family_list, cfg_show_default_font, cfg_show_font_settings } = config;
    // Only these three settings reach the picker. Another one would have to be added here and in
    // FontFamilySelector.showMenu.
    const args = { cfg_font_family_list, cfg_show_default_font, cfg_show_font_settings };
    super(
      extend(config, {
        cfg_component: { type: FontFamilyPicker, args },
        cfg_fixed_width: 1 as const,
        cfg_class_name: 'e_m_wrap e_fontfamily_m_wrap',
        cfg_content_render: fontFamilyMenuTpl,
      }),
    );
  }
}

/**
 * A const isn't usable before its line has run, unlike a function declaration. The call in
 * initialize comes late enough as long as no picker is created while this module is still loading.
 */
const createDefaultFontItem = (): FontFamilyItem => ({
  textKey: 'editor.default.system',
  value: defaultFontStyle.family,
  style: `font-family:${defaultFontStyle.family};`,
});
