/*
 * Shows the name of the font that a CSS font family stands for, and opens a FontFamilyMenu to
 * change it. Names are looked up in the configured list if there is one, and otherwise in the
 * default map. The menu gets the same settings, so label and menu draw on the same list.
 */
import { extend } from '../../../class/extend.ts';
import { LabelSelector, type LabelSelectorConfig } from '../../../form/LabelSelector.ts';
import { getMessage } from '../../../i18n/ravelinI18next.ts';
import { FontFamilyMenu, type FontFamilyPickerSettings } from './FontFamilyMenu.ts';
import {
  createFontFamilyMap,
  type FontFamilyItem,
  type FontFamilyMap,
  getFontFamilyItem,
} from './fontFamilies.ts';
import { showFontMenu } from './showFontMenu.ts';

export type FontFamilySelectorConfig = LabelSelectorConfig & FontFamilyPickerSettings;

/**
 * `system-ui`, `sans-serif` and `ui-monospace` match. The anchors keep out a longer name that
 * merely contains one of them, such as `my serif`.
 */
const genericFamily = /^(system-ui|(ui-)?(sans-)?serif|(ui-)?monospace)$/;

/** Its value is a CSS font family, of which it shows the first name that it knows. */
export class FontFamilySelector extends LabelSelector {
  static override className = 'FontFamilySelector';

  declare cfg_font_family_list: FontFamilyPickerSettings['cfg_font_family_list'];
  declare cfg_show_default_font: FontFamilyPickerSettings['cfg_show_default_font'];
  declare cfg_show_font_settings: FontFamilyPickerSettings['cfg_show_font_settings'];
  declare private families: FontFamilyMap | undefined;

  constructor(config: FontFamilySelectorConfig) {
    super(
      extend(config, {
        cfg_convert_label_func(this: LabelSelector, value: unknown) {
          // Null and undefined become an empty string, for which getLabel returns an empty label.
          return (this as FontFamilySelector).getLabel(String(value ?? ''));
        },
      }),
    );
  }

  override showMenu(): unknown {
    const { cfg_font_family_list, cfg_show_default_font, cfg_show_font_settings } = this;
    const args = { cfg_font_family_list, cfg_show_default_font, cfg_show_font_settings };
    return showFontMenu(this, { type: FontFamilyMenu, args });
  }

  /** The entry of a CSS font family. */
  getFamilyItem(fontFamily: string): FontFamilyItem | undefined {
    const { cfg_font_family_list: list } = this;
    // Built at the first lookup and then kept, so later changes to the list go unnoticed. Without
    // a list the map stays undefined, and getFontFamilyItem uses its default one.
    if (list) this.families ??= createFontFamilyMap(list);
    return getFontFamilyItem(fontFamily, this.families);
  }

  private getLabel(fontFamily: string): string {
    // Any known name decides, not just the first: with the default list, `Foo,Helvetica` is shown
    // as Arial.
    const item = this.getFamilyItem(fontFamily);
    if (item) return item.textKey ? getMessage(item.textKey) : (item.html ?? '');
    // No name is known here, so the first one is shown without its quotes: `'Foo Sans',serif`
    // gives `Foo Sans`. A generic first name gets the text for the system font instead.
    const name = fontFamily.split(',')[0]?.replace(/['"]/g, '').trim() ?? '';
    return genericFamily.test(name) ? getMessage('editor.default.system') : name;
  }
}
