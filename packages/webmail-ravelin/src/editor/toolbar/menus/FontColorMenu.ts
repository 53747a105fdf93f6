/*
 * Offers colours in up to three lists and fires ChangeFontColor with the chosen one. The menu
 * passes two settings to the picker as component arguments, and the picker fills a node of its
 * markup with a list for each palette. Clicks in any of the lists lead to the same event, while a
 * preview field follows the mouse and the focus.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { Component, type ComponentConfig } from '../../../component/Component.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import { MenuList } from '../../../menus/MenuList.ts';
import { fontColorItemTpl } from '../../../templates/menuItems.ts';
import { fontColorMenuTpl } from '../../../templates/menus.ts';
import { FontPickerSettings, type FontPickerSettingsMembers } from './FontPickerSettings.ts';

export interface ColorChoice {
  /** A CSS colour, or `transparent`. */
  value: string;
}

declare module '../../../events/KitEvents.ts' {
  interface KitEvents {
    ChangeFontColor: ColorChoice;
  }
}

export interface FontColorPickerSettings extends FontPickerSettingsMembers {
  /** 0 leaves out the choice of no colour. */
  cfg_allow_transparent?: 0 | 1;
}

/** The colours of each palette, which are also those of the other pickers in the client. */
const palettes = {
  e_fontcolor_l_top: '#000000 #262626 #595959 #8C8C8C #BFBFBF #D9D9D9 #F0F0F0 #FFFFFF',
  e_fontcolor_l_center: [
    '#FFE3E1 #FFE9D1 #FFF7C2 #DFF5DD #D6F4F2 #DCE9FF #E9E0FF #FFE0F0',
    '#FFA8A1 #FFC48A #FFEB66 #A3E0A0 #8ADFDB #9DC0FF #C3ADFF #FFA6D3',
    '#9E1A13 #A34E00 #8F7200 #19692C #096B68 #12469E #4E2A99 #941C5C',
  ].join(' '),
  e_fontcolor_l_bottom: '#E5352B #F27B0C #F2C200 #2EA043 #12A5A0 #1F6FEB #7C4DDB #DB3A8E',
};

export class FontColorPicker extends createClass({
  Extends: Component,
  Implements: [FontPickerSettings],
}) {
  static override className = 'FontColorPicker';

  /**
   * `declare` gives the type without creating a field, so nothing resets a value that the base
   * constructor has put there.
   */
  declare cfg_allow_transparent: FontColorPickerSettings['cfg_allow_transparent'];

  constructor(config: ComponentConfig & FontColorPickerSettings) {
    super(config);
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    for (const [className, colors] of Object.entries(palettes)) {
      const node = domUtils.find(this.el, `.${className}`);
      // The keys of the palettes are class names in the markup. A template without a node for one
      // of them leaves out that palette.
      if (!node) continue;
      // The split is at single spaces, which is why the rows of the center palette are joined with
      // one. That palette gives 24 values, the other two give 8 each.
      const values = colors.split(' ');
      const isLast = className === 'e_fontcolor_l_bottom';
      // Only an explicit 0 removes the choice of no colour. Without the setting it is added, and
      // the last list has nine items instead of eight.
      if (isLast && this.cfg_allow_transparent !== 0) values.push('transparent');
      const list = new MenuList({
        cfg_dom_node: node,
        cfg_items: values.map((value) => ({
          value,
          style: `background-color:${value};`,
          cls: value === 'transparent' ? 'e_fontcolor_none' : '',
        })),
        cfg_render_handler: fontColorItemTpl,
      });
      // Gives each item its colour as an accessible name, such as `#E5352B`. A value for which the
      // list has no node is passed over.
      for (const value of values) {
        list.getItemNodeByPrimaryValue(value)?.setAttribute('aria-label', value);
      }
      list.on('ClickItem', ({ value }) => {
        this.fire('ChangeFontColor', { value: String(value) });
      });
      this.registerChild(list);
    }
    // `focusin` does for the keyboard what `mouseover` does for the pointer. Both events bubble,
    // so one listener serves the items of all the lists.
    this.on('mouseover focusin', (evt) => this.preview(evt.target as HTMLElement));
  }

  /** Shows the colour under the pointer in a larger field. */
  private preview(target: HTMLElement): void {
    // The event may come from a node inside the item, so the search goes upwards from the target.
    // Where no item is found, the field keeps the colour it showed last.
    const item = domUtils.findSelfOrParents(target, '.e_fontcolor_item', this.el);
    const field = domUtils.find(this.el, '.e_fontcolor_l_preview');
    if (item && field) field.style.backgroundColor = item.style.backgroundColor;
  }
}

export type FontColorMenuConfig = MenuConfig & FontColorPickerSettings;

export class FontColorMenu extends Menu {
  static override className = 'FontColorMenu';

  constructor(config: FontColorMenuConfig = {}) {
    const { cfg_show_font_settings, cfg_allow_transparent } = config;
    // The picker gets these arguments and not the menu's whole config, so a new picker setting has
    // to be added here as well.
    const args = { cfg_show_font_settings, cfg_allow_transparent };
    super(
      extend(config, {
        cfg_component: { type: FontColorPicker, args },
        cfg_fixed_width: 1 as const,
        cfg_class_name: 'e_m_wrap e_fontcolor_m_wrap',
        cfg_content_render: fontColorMenuTpl,
      }),
    );
  }
}
