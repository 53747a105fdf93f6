/*
 * Adds a preview to the upload combo. When files are added, the first is loaded locally and drawn
 * as the background of a new node; when the queue is emptied, that node goes. Loading takes time,
 * so its callbacks check that both the component and the bean still exist. The preview is
 * independent of the upload: a file that can't be shown stays in the queue.
 */
import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { Component, type ComponentConfig } from '../component/Component.ts';
import type { RejectReason } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { env } from '../env/env.ts';
import { getMessage } from '../i18n/ravelinI18next.ts';
import { imageLoader } from '../loaders/imageLoader.ts';
import { ImageUploadCombo, type ImageUploadComboMembers } from './ImageUploadCombo.ts';
import type { QueuedFile } from './QueuedFile.ts';

export interface ImageUploadComponentConfig extends ComponentConfig {
  cfg_uploader_args?: ImageUploadComboMembers['cfg_uploader_args'];
}

/** Chooses an image and shows a preview of it. The upload starts when its owner starts it. */
export class ImageUploadComponent extends createClass({
  Extends: Component,
  Implements: [ImageUploadCombo],
}) {
  static override className = 'ImageUploadComponent';

  constructor(config: ImageUploadComponentConfig) {
    // `extend` works on a copy, which leaves the owner's arguments as they were. The 0 replaces
    // the uploader's own default of 1.
    super({
      ...config,
      cfg_uploader_args: extend({ ...config.cfg_uploader_args }, { cfg_auto_start: 0 as const }),
    } as ImageUploadComponentConfig);
  }

  override initialize(config: ImageUploadComponentConfig): void {
    super.initialize(config);
    const hint = domUtils.find(this.el, '.img_upload_txt');
    const key = env.Support.NativeFormData
      ? 'editor.image.preview'
      : 'editor.image.preview.not.support';
    if (hint) domUtils.setText(hint, getMessage(key));
  }

  override afterInitialize(): void {
    super.afterInitialize();
    // `getImageUploader` throws until the combo has stored its parts, so the listeners are added
    // after initialization.
    const uploader = this.getImageUploader();
    uploader.on('AppendFiles', ([bean]) => {
      if (bean) this.preview(bean);
    });
    uploader.on('AfterRemoveAllFile', () => {
      if (!this.objectDisposed) this.removePreview();
    });
  }

  private preview(bean: QueuedFile): void {
    // The old preview goes at once, so it isn't shown beside the new file's name while that file
    // loads or if it has no preview.
    this.removePreview();
    const file = bean.getOriginalFile();
    // A form gives the page no content to read.
    if (!file || 'form' in file) return;
    imageLoader.localLoad(bean.getFileName(), bean.getFileSize(), file).then(
      (url) => {
        // Another image may have been chosen meanwhile.
        if (this.objectDisposed || bean.objectDisposed) return;
        // An earlier bean that stayed in the queue can finish loading too. Removing again keeps it
        // to one preview.
        this.removePreview();
        const bottom = domUtils.find(this.el, '.img_upload_bottom');
        if (!bottom) return;
        const previewNode = domUtils.append(bottom, '<div class="img_upload_preview"></div>');
        previewNode.style.backgroundImage = `url("${url}")`;
      },
      (error) => {
        if (this.objectDisposed || bean.objectDisposed) return;
        // Only the size limit gets a message for the user; other errors are passed on unchanged.
        const isTooLarge = (error as RejectReason | null)?.reason === 'IMAGE_SIZE_LIMIT_REJECT';
        const msg = getMessage('editor.image.preview.limit');
        this.fire('UploadImageError', isTooLarge ? { ...(error as RejectReason), msg } : error);
      },
    );
  }

  private removePreview(): void {
    domUtils.remove(domUtils.find(this.el, '.img_upload_preview'));
  }
}
