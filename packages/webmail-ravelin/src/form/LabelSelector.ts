/*
 * Draws the selected value into a label node, and opens a configured menu or closes it if it is
 * open. A new value first passes through the inherited `setValue`, which can convert it
 * asynchronously, so the label is drawn only once that has resolved.
 */
import { extend } from '../class/extend.ts';
import type { ShowArgs } from '../component/showArgs.ts';
import type { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { Layer } from '../layers/Layer.ts';
import type { LayerDefinition } from '../layers/layerConfig.ts';
import { MenuSelector, type MenuSelectorConfig } from './MenuSelector.ts';
import { menuSelectorHelper } from './menuSelectorHelper.ts';

export interface LabelSelectorConfig extends MenuSelectorConfig {
  /** The menu to choose from. */
  cfg_menu_config?: LayerDefinition<Layer>;
  cfg_menu_align?: ShowArgs['align'];
  /** The label of a value; the value itself by default. */
  cfg_convert_label_func?: (this: LabelSelector, value: unknown) => string;
  /** With 0, the label is markup. */
  cfg_text_label?: 0 | 1;
}

/** A selector that shows its value. */
export class LabelSelector extends MenuSelector {
  static override className = 'LabelSelector';

  declare cfg_menu_config: LabelSelectorConfig['cfg_menu_config'] | null;
  declare cfg_menu_align: ShowArgs['align'] | null;
  declare cfg_convert_label_func: LabelSelectorConfig['cfg_convert_label_func'] | null;
  declare cfg_text_label: 0 | 1;

  constructor(config: LabelSelectorConfig) {
    super(extend(config, { cfg_text_label: 1 as const }));
  }

  override setValue(value: unknown): Deferred<boolean> {
    return super.setValue(value).then((isChanged) => {
      // Draws even when the value is the same; `isChanged` is only passed on to the caller.
      if (!this.objectDisposed) this.renderLabel();
      return isChanged;
    });
  }

  override showMenu(menuId: string): unknown {
    if (!this.cfg_menu_config) return super.showMenu(menuId);
    const menu = this.getLocalLayer(menuId, this.cfg_menu_config);
    // Makes the opener a toggle: a second click hides the menu instead of building its arguments
    // again.
    if (menu.isShown()) return menu.hide();
    return menuSelectorHelper
      .buildMenuArgs(this, menu)
      .then((args) => menu.show({ ...args, align: this.cfg_menu_align ?? args.align }));
  }

  private renderLabel(): void {
    const labelNode = domUtils.find(this.el, '.e_selector_label');
    if (!labelNode) return;
    const value = this.getSelectedValue();
    // Null and undefined give an empty label, while 0 gives '0'.
    const label = this.cfg_convert_label_func
      ? this.cfg_convert_label_func.call(this, value)
      : String(value ?? '');
    // An empty label becomes a no-break space so that the node keeps its line height. Text mode
    // needs the character itself, since an entity would be shown literally; in markup mode the
    // label is parsed, so plain text in it must already be escaped.
    if (this.cfg_text_label) domUtils.setText(labelNode, label || '\u00a0');
    else domUtils.setHtml(labelNode, label || '&nbsp;');
  }
}
