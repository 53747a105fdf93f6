/*
 * Opens a second toolbar inside a menu, built from the editor's registered buttons and this
 * button's list of names. How it was opened decides what follows: from the keyboard the focus
 * moves into the menu, otherwise the selection returns to the text and the next key or press there
 * closes the menu. Using one of the inner buttons finishes the menu as well.
 */
import { Menu } from '../../menus/Menu.ts';
import type { Editor } from '../types.ts';
import type { ToolbarManager, ToolbarManagerConfig } from './ToolbarManager.ts';
import { type MenuButtonSettings, ToolbarMenuButton } from './ToolbarMenuButton.ts';

export type ToolbarCollapseButtonConfig = MenuButtonSettings<{
  /** The class of the toolbar in the menu. */
  cfg_toolbar_manager_type: new (
    config: ToolbarManagerConfig,
  ) => ToolbarManager;
  cfg_get_editor: () => Editor;
  /** Names separated by blanks. */
  cfg_button_list?: string;
}>;

/** Folds several buttons into one, behind which they open as a small toolbar. */
export class ToolbarCollapseButton extends ToolbarMenuButton {
  static override className = 'ToolbarCollapseButton';

  declare cfg_toolbar_manager_type: ToolbarCollapseButtonConfig['cfg_toolbar_manager_type'];
  declare cfg_get_editor: () => Editor;
  declare cfg_button_list: string | undefined;

  constructor(config: ToolbarCollapseButtonConfig) {
    super(config);
  }

  override domClickHandler(): void {
    const { cfg_toolbar_manager_type: type, cfg_get_editor, cfg_button_list = '' } = this;
    const editor = cfg_get_editor();
    const args = {
      cfg_get_editor,
      cfg_buttons: editor.getButtons(),
      cfg_toolbar: cfg_button_list,
      cfg_is_secondary: 1,
    };
    // Has to be read before the menu opens, since opening it can move the focus away from this
    // button.
    const isByKeyboard = document.activeElement === this.el;
    this.toggleMenu(
      () => ({
        type: Menu,
        args: {
          cfg_class_name: 'e_m_wrap e_collapse_m_wrap',
          cfg_component: { type, args },
          cfg_take_focus: isByKeyboard ? 1 : 0,
        },
      }),
      (menu) => {
        // One function for each menu, so that `AfterHide` takes off exactly the listener that
        // `AfterShow` put on. Otherwise each opening would leave another one on the editor.
        const close = () => void menu.hide();
        return {
          AfterShow: () => {
            if (isByKeyboard) {
              (menu.getComponent() as ToolbarManager).focusFirstButton();
              return;
            }
            // The user may go on in the text, which closes the menu.
            editor.restoreBakRange();
            editor.on('keydown mousedown', close);
          },
          AfterHide: () => {
            editor.offByFunc('keydown', close);
            editor.offByFunc('mousedown', close);
          },
          // The inner buttons fire this once they have acted. One that merely opens its own menu
          // doesn't, so this menu stays open beneath it.
          ClickToolbarButton: () => this.finish(menu),
        };
      },
    );
  }
}
