/*
 * Shows a colour value as a swatch and opens a FontColorMenu to change it. A choice is fired at
 * once and then stored with setValue, whose answer decides whether the selector is marked as
 * dirty. The menu is a local layer of the selector, so calling showMenu while it is open closes it
 * again.
 */
import { extend } from '../../../class/extend.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { LabelSelector, type LabelSelectorConfig } from '../../../form/LabelSelector.ts';
import { element } from '../../../templates/runtime.ts';
import { formatColor } from '../../../utils/colorUtils.ts';
import { FontColorMenu } from './FontColorMenu.ts';
import type { FontPickerSettingsMembers } from './FontPickerSettings.ts';

export interface FontColorSelectorConfig extends LabelSelectorConfig, FontPickerSettingsMembers {
  /** The element at which the menu opens, as a selector inside the component. */
  cfg_trigger_selector?: string;
}

/** Shows its value as a swatch. */
export class FontColorSelector extends LabelSelector {
  static override className = 'FontColorSelector';

  declare cfg_show_font_settings: FontPickerSettingsMembers['cfg_show_font_settings'];
  declare cfg_trigger_selector: string | undefined;

  constructor(config: FontColorSelectorConfig) {
    super(extend(config, { cfg_text_label: 0 as const, cfg_convert_label_func: renderSwatch }));
  }

  override showMenu(): unknown {
    const { cfg_show_font_settings, cfg_trigger_selector: selector, cfg_menu_align } = this;
    const definition = { type: FontColorMenu, args: { cfg_show_font_settings } };
    const menu = this.getLocalLayer('menu', definition);
    if (menu.isShown()) return menu.hide();
    // This code runs on each opening, so the handlers are bound with onForShow. Ones that stayed
    // would pile up and report a single choice several times.
    menu.onForShow('ChangeFontColor', (choice) => {
      // Fired even if the colour equals the present value. Only makeDirty below depends on a real
      // change.
      this.fire('ChangeFontColor', choice);
      menu.hide();
      this.setValue(choice.value).then((isChanged) => {
        // setValue answers later, and the selector may have been disposed of in the meantime.
        if (isChanged && !this.objectDisposed) this.makeDirty(choice);
      });
    });
    menu.onForShow('ChangeDefaultSettings', (data) => {
      this.fire('ChangeDefaultSettings', data);
      menu.hide();
    });
    // Without a selector, or if it matches nothing, the menu opens at the component's own element.
    const trigger = (selector && domUtils.find(this.el, selector)) || this.el;
    return menu.show({ trigger, align: cfg_menu_align ?? undefined, verticalSpacing: 4 });
  }
}

function renderSwatch(value: unknown): string {
  const style = `background-color:${formatColor(value as string | undefined)}`;
  return `${element('span', { class: 'e_fs0 e_fontcolor_selected', style })}&nbsp;`;
}
