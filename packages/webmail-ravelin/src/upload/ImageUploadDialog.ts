/*
 * Shows the image upload component in a dialog and keeps it open while a file is being uploaded.
 * OK starts the uploader, and each `AppendFiles` hands the new beans to `followUploads`, whose
 * deferred drives the loading indicator. Cancel, close and Escape all ask `isWorking` first.
 */
import type { Component } from '../component/Component.ts';
import { TargetLoading } from '../component/TargetLoading.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { Dialog, type DialogConfig } from '../dialog/Dialog.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { HostedComponentConfig } from '../layers/Layer.ts';
import { imageUploadDialogTpl } from '../templates/dialogs.ts';
import { ImageUploadComponent } from './ImageUploadComponent.ts';
import type { QueuedFile } from './QueuedFile.ts';

export interface ImageUploadDialogConfig extends Omit<DialogConfig, 'cfg_component'> {
  /** The arguments of the `ImageUploadComponent`, or of a class that replaces it. */
  cfg_component?: Partial<HostedComponentConfig>;
}

/**
 * Uploads an image from the computer. It fires the events of its `ImageUploadComponent`; the owner
 * inserts the image and closes the dialog.
 */
export class ImageUploadDialog extends Dialog {
  static override className = 'ImageUploadDialog';

  declare private __oTargetLoading: TargetLoading | null;

  constructor(config: ImageUploadDialogConfig = {}) {
    // `cfg_component` is merged by itself, so a caller that passes only `args` still gets the
    // default type.
    super({
      cfg_content_render: imageUploadDialogTpl,
      cfg_class_name: 'e_d_wrap img_upload_d_wrap',
      ...config,
      cfg_component: { type: ImageUploadComponent, ...config.cfg_component },
    });
  }

  override initialize(config: DialogConfig & { cfg_dom_node: HTMLElement }): void {
    super.initialize(config);
    this.__oTargetLoading = null;
    this.on('EscKeyHide', (_, event) => {
      // Handlers of this event that come later are not called, so Escape doesn't hide the dialog
      // during an upload.
      if (this.isWorking()) event.stopImmediatePropagation();
    });
  }

  override renderLayer(renderArgs?: object): Deferred<unknown> {
    return super.renderLayer(renderArgs).then((value) => {
      // The indicator's target is part of the rendered layer, so it can't be made earlier.
      this.__oTargetLoading = this.registerChild(
        new TargetLoading({ cfg_target: domUtils.find(this.el, '[_load_t]') }),
      );
      return value;
    });
  }

  override _createComponent(): Component | null {
    const component = super._createComponent() as ImageUploadComponent | null;
    component?.getImageUploader().on('AppendFiles', (beans) => {
      // The indicator is read when files arrive, because it may not exist yet when the component
      // is created.
      this.__oTargetLoading?.processDeferred(followUploads(beans), 0);
    });
    return component;
  }

  override domClickHandler(value: string): void {
    if (value === 'ok') this.upload();
    else if ((value === 'cancel' || value === 'close') && !this.isWorking()) this.hide();
  }

  /** Also tries again what has failed. */
  private upload(): void {
    const uploader = this.getUploader();
    const failed = uploader?.getFileBeans().filter((bean) => bean.isError()) ?? [];
    if (failed.length > 0) {
      // A failed bean's status has settled and can report no more progress. Its file therefore
      // enters as a new bean, which starts at step 0 and is followed through `AppendFiles` like a
      // fresh choice.
      uploader?.appendUploadFiles(failed.flatMap((bean) => bean.getOriginalFile() ?? []));
    }
    uploader?.startWork();
  }

  private getUploader() {
    return (this.getComponent() as ImageUploadComponent | null)?.getImageUploader();
  }

  private isWorking(): boolean {
    return this.getUploader()?.isQueueWorking() ?? false;
  }
}

/** Reports the progress of all files, and resolves when none is left. */
function followUploads(beans: readonly QueuedFile[]): Deferred {
  const uploads = new Deferred();
  // A disposed bean has no status and is left out.
  const statuses = beans.flatMap((bean) => bean.getStatusDeferred() ?? []);
  // Runs after a success and after a failure. With three files, the first two calls find a status
  // still open and do nothing.
  const finish = () => {
    if (statuses.every((status) => status.isFulfilled())) uploads.resolve();
  };
  for (const status of statuses) {
    // Files are uploaded one at a time, so this is the progress of the current file and not a
    // total.
    status.then(finish, finish, (update) => void uploads.progress(update));
  }
  return uploads;
}
