/*
 * Gives a component an uploader and a trigger and wires them together. A choice on the trigger
 * goes to the uploader's queue, and what becomes of it comes back as `UploadImageSuccess` or
 * `UploadImageError` on the component, while the name of the chosen file is shown in its element.
 * Both parts are children of the component and are looked up through a WeakMap.
 */
import { extend } from '../class/extend.ts';
import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { RefusedFiles } from './FileQueue.ts';
import { FileUploader, type FileUploaderConfig } from './FileUploader.ts';
import { UploadTrigger } from './UploadTrigger.ts';

export interface ImageUploadComboMembers {
  /** The processors of the uploader, and whether it starts by itself. */
  cfg_uploader_args?: FileUploaderConfig | null;
  getUploadTrigger(): UploadTrigger;
  getImageUploader(): FileUploader;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    /** What the last processor returned. */
    UploadImageSuccess: unknown;
    /** Why the upload, the preview or the file was refused. */
    UploadImageError: unknown;
  }
}

interface Parts {
  uploader: FileUploader;
  trigger: UploadTrigger;
}

const partsByComponent = new WeakMap<object, Parts>();

/**
 * A no-break space is not collapsed like an ordinary one, so the name's line keeps its height.
 */
const noFileName = '\u00a0';

/** Uploads the images that are chosen on the component's element `file_upload_trigger`. */
export const ImageUploadCombo = createMixin<ImageUploadComboMembers, Component>({
  mixinName: 'ImageUploadCombo',

  initialize() {
    const showFileName = (fileName: string) => {
      // Disposal is checked before `this.el` is read, so a late call does nothing.
      const nameNode = this.objectDisposed ? null : domUtils.find(this.el, '.file_upload_name');
      if (nameNode) domUtils.setText(nameNode, fileName);
    };
    // The three values below are there first and `extend` keeps them, so `cfg_uploader_args` adds
    // to them but doesn't change them.
    const uploader = this.registerChild(
      new FileUploader(
        extend<FileUploaderConfig, FileUploaderConfig>(
          {
            cfg_single_upload: 1,
            cfg_remove_exist_bean: 1,
            cfg_allow_ext_names: ['jpg', 'jpeg', 'png', 'gif', 'bmp'],
          },
          this.cfg_uploader_args,
        ),
      ),
    );
    // Of several files chosen together, only the first one's name is shown.
    uploader.on('AppendFiles', ([bean]) => {
      if (bean) showFileName(bean.getFileName());
    });
    uploader.on('AppendFilesError', (refused: RefusedFiles) => {
      this.fire('UploadImageError', refused);
    });
    uploader.on('UploadFileSuccess', (bean) => {
      this.fire('UploadImageSuccess', bean.getResult());
    });
    uploader.on('UploadFileError', (bean) => void this.fire('UploadImageError', bean.getResult()));
    // When a choice replaces the last file, this runs before `AppendFiles`: the name goes from
    // `old.png` to blank to `new.png`.
    uploader.on('AfterRemoveAllFile', () => showFileName(noFileName));

    const trigger = this.registerChild(
      new UploadTrigger({
        cfg_dom_node: domUtils.find(this.el, '.file_upload_trigger'),
        cfg_accept_type: 'image/*',
      }),
    );
    trigger.on('ChangeFile', (files) => uploader.appendUploadFiles(files));
    partsByComponent.set(this, { uploader, trigger });
  },

  dispose() {
    partsByComponent.delete(this);
  },

  members: {
    getUploadTrigger() {
      return getParts(this).trigger;
    },

    getImageUploader() {
      return getParts(this).uploader;
    },
  },
});

/**
 * Throws before `initialize` has stored the parts as well as after disposal, so callers need no
 * null check.
 */
function getParts(component: object): Parts {
  const parts = partsByComponent.get(component);
  if (!parts) throw new Error('The uploader is disposed');
  return parts;
}
