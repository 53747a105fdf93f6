/*
 * Adds an entry for the default font settings to a font picker, set off by a splitter, and fires
 * ChangeDefaultSettings on the picker when it is clicked. The event carries no data.
 */
import { createMixin } from '../../../class/Mixin.ts';
import type { Component } from '../../../component/Component.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { MenuList } from '../../../menus/MenuList.ts';
import { splitter } from '../../../menus/splitter.ts';

export interface FontPickerSettingsMembers {
  /** Offers to make the present font the default one. */
  cfg_show_font_settings?: boolean | 0 | 1 | null;
}

declare module '../../../events/KitEvents.ts' {
  interface KitEvents {
    ChangeDefaultSettings: unknown;
  }
}

export const FontPickerSettings = createMixin<FontPickerSettingsMembers, Component>({
  mixinName: 'FontPickerSettings',

  initialize() {
    const node = domUtils.find(this.el, '.e_font_settings_wrap');
    // Both the setting and a node in the template are needed. If either is missing, the picker
    // just goes without the entry.
    if (!this.cfg_show_font_settings || !node) return;
    const list = new MenuList({
      cfg_dom_node: node,
      cfg_items: [splitter(), { textKey: 'editor.default.font.settings', value: 'font_settings' }],
    });
    list.on('ClickItem', ({ value }) => {
      // The splitter is an item of the same list, so the value is checked first.
      if (value === 'font_settings') this.fire('ChangeDefaultSettings');
    });
    this.registerChild(list);
  },

  members: {},
});
