/*
 * Gives the editor's toolbar a button for pictures and registers the insert command along with it.
 * The button gets its upload settings from the editor's own configuration and is disabled when the
 * editor reports insertimage as unavailable. The id of its menu is kept because disposal finds the
 * menu's layer by it.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { globalLayer } from '../../layers/globalLayer.ts';
import { menuButton } from '../../templates/editorChrome.ts';
import {
  ToolbarImageButton,
  type ToolbarImageButtonConfig,
} from '../toolbar/ToolbarImageButton.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import { addInsertImageCommand } from './insertImage.ts';

declare module '../types.ts' {
  interface EditorConfig {
    /** How pictures are uploaded. */
    cfg_image_uploader_args?: ToolbarImageButtonConfig['cfg_uploader_args'];
  }
}

/** The toolbar's button for pictures. */
export class ImageUpload extends BaseObject implements EditorPlugin {
  static override className = 'ImageUpload';

  declare private menuId: string;

  initPlugin(editor: Editor): void {
    // The editor's class id is part of the name, so that disposal looks up the menu of this
    // editor.
    this.menuId = `imageUploadMenu${editor.getClassId()}`;
    addInsertImageCommand(editor);
    const name = 'imageupload';
    const args: Omit<ToolbarImageButtonConfig, 'cfg_dom_node'> = {
      cfg_uploader_args: editor.cfg_image_uploader_args,
      cfg_image_upload_menu_id: this.menuId,
      cfg_get_editor: () => editor,
      // A method and not an arrow function, because setDisabled is called on whatever object runs
      // it.
      onNodeChange(target) {
        this.setDisabled(target.queryCommandState('insertimage') === -1);
      },
    };
    editor.addButton({
      name,
      cfg_component_html: menuButton({
        name,
        iconCls: 'e_i_image',
        titleKey: 'editor.image.insert',
      }),
      cfg_component_type: ToolbarImageButton,
      cfg_component_args: args,
    });
  }

  override dispose(): void {
    if (this.menuId) globalLayer.tryGetGlobalLayer(this.menuId)?.dispose();
    super.dispose();
  }
}
