/*
 * Combines a button that repeats the last colour with a menu for choosing another. The remembered
 * colour is the shared state: it starts from the configuration, changes with each choice but
 * transparent, and is shown in the bar on the button. Both ways of applying a colour go through
 * `onChangeFontColor` and then finish the menu.
 */
import * as domUtils from '../../dom/domUtils.ts';
import { formatColor } from '../../utils/colorUtils.ts';
import {
  type ColorChoice,
  FontColorMenu,
  type FontColorMenuConfig,
} from './menus/FontColorMenu.ts';
import type { ToolbarButton } from './ToolbarButtonMix.ts';
import { type MenuButtonSettings, ToolbarMenuButton } from './ToolbarMenuButton.ts';

export type ToolbarFontColorButtonConfig = MenuButtonSettings<
  Pick<FontColorMenuConfig, 'cfg_show_font_settings' | 'cfg_allow_transparent'> & {
    /** The colour of the first click, before one has been chosen. */
    cfg_default_value?: string;
    onChangeFontColor?: (this: ToolbarButton, choice: ColorChoice) => void;
    onChangeDefaultSettings?: (this: ToolbarButton, data: unknown) => void;
  }
>;

/** Its face applies the colour that was chosen last, its arrow offers all colours. */
export class ToolbarFontColorButton extends ToolbarMenuButton {
  static override className = 'ToolbarFontColorButton';

  /**
   * `declare` only tells the compiler about these. A real class field would be set to undefined
   * after `super(config)` returns and wipe what the base class has stored.
   */
  declare cfg_default_value: string | undefined;
  declare cfg_show_font_settings: ToolbarFontColorButtonConfig['cfg_show_font_settings'];
  declare cfg_allow_transparent: ToolbarFontColorButtonConfig['cfg_allow_transparent'];
  declare private onChangeFontColor: ToolbarFontColorButtonConfig['onChangeFontColor'] | null;
  declare private onChangeDefaultSettings:
    | ToolbarFontColorButtonConfig['onChangeDefaultSettings']
    | null;
  declare private color: string;

  constructor(config: ToolbarFontColorButtonConfig) {
    super(config);
  }

  override initialize(config: ToolbarFontColorButtonConfig): void {
    super.initialize(config);
    // Has to follow the base class's `initialize`, as it reads the configuration and looks for the
    // bar in the finished element.
    this.setColor(this.cfg_default_value ?? '#000000');
  }

  override domClickHandler(value: string): void {
    if (value === 'click') {
      this.onChangeFontColor?.call(this, { value: this.color });
      // The menu may still be open from the arrow, or may never have been made.
      this.finish(this.getLocalLayerIfExist('menu'));
      return;
    }
    const { cfg_show_font_settings, cfg_allow_transparent } = this;
    const args = { cfg_show_font_settings, cfg_allow_transparent };
    this.toggleMenu(
      () => ({ type: FontColorMenu, args }),
      (menu) => ({
        ChangeFontColor: (choice) => {
          // Transparent is applied but not remembered. After red and then transparent, the bar
          // stays red and a click on the face applies red again.
          if (choice.value !== 'transparent') this.setColor(choice.value);
          this.onChangeFontColor?.call(this, choice);
          this.finish(menu);
        },
        ChangeDefaultSettings: (data) => {
          this.onChangeDefaultSettings?.call(this, data);
          this.finish(menu);
        },
      }),
    );
  }

  private setColor(color: string): void {
    // Kept in its formatted form even if the markup has no bar, so the face still has a colour to
    // apply.
    this.color = formatColor(color);
    const bar = domUtils.find(this.el, '.e_editor_color_b');
    if (bar) bar.style.background = this.color;
  }
}
