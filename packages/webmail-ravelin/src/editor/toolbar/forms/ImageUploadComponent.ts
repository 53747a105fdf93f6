/*
 * Offers the two ways to insert a picture and turns the choice into events for whoever owns the
 * component. A click on the list fires ClickImageUploadDialog for a local file or
 * ClickNetworkImage for an address. The end of a file dialog reaches the owner the same way,
 * passed on from the upload trigger.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { Component, type ComponentConfig } from '../../../component/Component.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { ComponentRender } from '../../../layers/ComponentRender.ts';
import { MenuList } from '../../../menus/MenuList.ts';
import { imageUploadTpl } from '../../../templates/menus.ts';
import {
  ImageUploadCombo,
  type ImageUploadComboMembers,
} from '../../../upload/ImageUploadCombo.ts';

declare module '../../../events/KitEvents.ts' {
  interface KitEvents {
    ClickImageUploadDialog: undefined;
    ClickNetworkImage: undefined;
  }
}

export interface ImageUploadComponentConfig extends ComponentConfig {
  cfg_uploader_args?: ImageUploadComboMembers['cfg_uploader_args'];
}

/** The ways to insert a picture. Chosen files are uploaded at once. */
export class ImageUploadComponent extends createClass({
  Extends: Component,
  Implements: [ComponentRender, ImageUploadCombo],
}) {
  static override className = 'ImageUploadComponent';

  constructor(config: ImageUploadComponentConfig) {
    super(extend(config, { cfg_component_render: imageUploadTpl }));
  }

  override afterInitialize(): void {
    super.afterInitialize();
    // Repeated on this component, so that a listener needn't know the trigger. The event's data
    // isn't passed along.
    this.getUploadTrigger().on('FileDialogComplete', () => void this.fire('FileDialogComplete'));
    const list = new MenuList({
      cfg_dom_node: domUtils.find(this.el, '.img_upload_c_list'),
      cfg_items: [
        { textKey: 'editor.image.local', value: 'local' },
        { textKey: 'editor.image.network', value: 'network' },
      ],
    });
    list.on('ClickItem', ({ value }) => {
      // Every value other than `local` counts as the network choice, so a third item would need a
      // case of its own here.
      this.fire(value === 'local' ? 'ClickImageUploadDialog' : 'ClickNetworkImage');
    });
    this.registerChild(list);
  }
}
