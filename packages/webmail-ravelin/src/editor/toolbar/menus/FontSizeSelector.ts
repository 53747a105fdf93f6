/*
 * Opens a FontSizeMenu through showFontMenu and passes on the setting for the default font entry.
 * Unlike FontFamilySelector, it configures no function for its label and relies on what
 * LabelSelector does with the value.
 */
import { LabelSelector, type LabelSelectorConfig } from '../../../form/LabelSelector.ts';
import type { FontPickerSettingsMembers } from './FontPickerSettings.ts';
import { FontSizeMenu } from './FontSizeMenu.ts';
import { showFontMenu } from './showFontMenu.ts';

export type FontSizeSelectorConfig = LabelSelectorConfig & FontPickerSettingsMembers;

export class FontSizeSelector extends LabelSelector {
  static override className = 'FontSizeSelector';

  declare cfg_show_font_settings: FontPickerSettingsMembers['cfg_show_font_settings'];

  constructor(config: FontSizeSelectorConfig) {
    super(config);
  }

  override showMenu(): unknown {
    const { cfg_show_font_settings } = this;
    return showFontMenu(this, { type: FontSizeMenu, args: { cfg_show_font_settings } });
  }
}
