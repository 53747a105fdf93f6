/*
 * Lets the user insert pictures through a shared menu of upload choices. A click fetches or
 * creates that menu under its global id, notes the clicked button as its owner and toggles it. The
 * menu's events then go two ways: upload results and errors are fired on the editor, while choices
 * that close the menu or open another layer go to the current owner. The upload dialog and the web
 * address menu are local layers of that owner, and a picture taken from either ends in `finish`,
 * which hides the layer and fires `ClickToolbarButton`.
 */
import { globalLayer } from '../../layers/globalLayer.ts';
import { Menu } from '../../menus/Menu.ts';
import type { ImageUploadComboMembers } from '../../upload/ImageUploadCombo.ts';
import { ImageUploadDialog } from '../../upload/ImageUploadDialog.ts';
import { completeUrl } from '../format/Link.ts';
import type { Editor } from '../types.ts';
import { bindMenuShowEvent } from './bindMenuShowEvent.ts';
import { ImageUploadComponent } from './forms/ImageUploadComponent.ts';
import { type NetworkImageForm, NetworkImageMenu } from './forms/NetworkImageForm.ts';
import { type MenuButtonSettings, ToolbarMenuButton } from './ToolbarMenuButton.ts';

export type ToolbarImageButtonConfig = MenuButtonSettings<{
  cfg_uploader_args?: ImageUploadComboMembers['cfg_uploader_args'];
  /** The id of its menu among the global layers. */
  cfg_image_upload_menu_id: string;
  cfg_get_editor: () => Editor;
}>;

/** The button that opened a menu last: a folded one is created anew each time. */
const owners = new WeakMap<Menu, ToolbarImageButton>();

/**
 * Inserts pictures from the computer or the web. Its menu is kept when it closes, since the pictures
 * chosen in it are still being uploaded. Whoever listens for `InsertUploadImage` inserts them.
 */
export class ToolbarImageButton extends ToolbarMenuButton {
  static override className = 'ToolbarImageButton';

  declare cfg_uploader_args: ToolbarImageButtonConfig['cfg_uploader_args'];
  declare cfg_image_upload_menu_id: string;
  declare cfg_get_editor: () => Editor;

  constructor(config: ToolbarImageButtonConfig) {
    super(config);
  }

  override domClickHandler(): void {
    const menu = this.getUploadMenu();
    // Set before the toggle, so that the menu's handlers find the button that was clicked last,
    // even if another one created the menu.
    owners.set(menu, this);
    // These handlers last for one showing. If the menu is open, the toggle below closes it, so
    // there is no new showing to bind them for.
    if (!menu.isShown()) bindMenuShowEvent(this.el, menu);
    menu.toggle({ trigger: this.el, verticalSpacing: 4 });
  }

  /**
   * Returns the layer under this id if there is one, with the handlers it got at creation. They
   * are attached past the early return, so repeated clicks don't add them again and insert a
   * picture twice.
   */
  private getUploadMenu(): Menu {
    const { cfg_image_upload_menu_id: id, cfg_uploader_args } = this;
    const existing = globalLayer.tryGetGlobalLayer(id);
    if (existing) return existing as Menu;

    const editor = this.cfg_get_editor();
    const menu = globalLayer.getGlobalLayer(id, {
      type: Menu,
      args: { cfg_component: { type: ImageUploadComponent, args: { cfg_uploader_args } } },
    }) as Menu;
    menu.on('FileDialogComplete', () => owners.get(menu)?.finish(menu));
    menu.on('UploadImageSuccess', (result) => void editor.fire('InsertUploadImage', result));
    menu.on('UploadImageError', (error) => void editor.fire('ShowErrorTips', error));
    menu.on('ClickImageUploadDialog', () => {
      menu.hide();
      owners.get(menu)?.openUploadDialog();
    });
    menu.on('ClickNetworkImage', () => {
      menu.hide();
      owners.get(menu)?.openNetworkMenu();
    });
    return menu;
  }

  private openUploadDialog(): void {
    const editor = this.cfg_get_editor();
    const args = { cfg_component: { args: { cfg_uploader_args: this.cfg_uploader_args } } };
    const dialog = this.getLocalLayer('dialog', { type: ImageUploadDialog, args });
    dialog.onForShow('UploadImageSuccess', (result) => {
      editor.fire('InsertUploadImage', result);
      this.finish(dialog);
    });
    dialog.onForShow('UploadImageError', (error) => void editor.fire('ShowErrorTips', error));
    dialog.show({ trigger: this.el });
  }

  private openNetworkMenu(): void {
    const menu = this.getLocalLayer('networkImage', { type: NetworkImageMenu });
    const onForShow = {
      ClickNetworkImageForm: (command: string) => {
        if (command === 'cancel') {
          menu.hide();
          return;
        }
        // The values come asynchronously. If `completeUrl` gives an empty result, no command runs,
        // yet the menu still closes.
        (menu.getComponent() as NetworkImageForm).getValues().then(({ href }) => {
          const url = completeUrl(`${href}`);
          if (url) this.cfg_get_editor().execCommand('insertimage', url);
          this.finish(menu);
        });
      },
    };
    menu.show({ trigger: this.el, verticalSpacing: 4, onForShow });
  }
}
