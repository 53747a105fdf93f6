import { blobToDataUrl } from 'corvane-utils/dom';
import { BaseObject } from '../../class/BaseObject.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { element } from '../../templates/runtime.ts';
import { FileUploader, type FileUploaderConfig } from '../../upload/FileUploader.ts';
import { QueuedFile } from '../../upload/QueuedFile.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import type { AddUndoContext } from '../undo/Undo.ts';
import { insertInPlaceOf } from './insertImage.ts';

/**
 * Inserts pictures that are pasted or dropped as files. They show at once as data, which is also what
 * the draft has until the upload is done, and for good if the connection fails.
 */
export class ImagePaste extends BaseObject implements EditorPlugin {
  static override className = 'ImagePaste';

  declare private editor: Editor;
  declare private uploader: FileUploader | null;
  /** Of the files that are being uploaded. */
  declare private dataUrls: Map<unknown, string>;
  /** Kept as long as the editor, since the data can come back at any time. */
  declare private uploaded: { dataUrl: string; result: unknown }[];

  initPlugin(editor: Editor): void {
    this.editor = editor;
    this.dataUrls = new Map();
    this.uploaded = [];
    const { cfg_image_uploader_args: config } = editor;
    this.uploader = config ? this.createUploader(config) : null;
    editor.on('PasteImages', (files) => this.insertFiles(files));
    editor.on('dragover', (event) => {
      // Otherwise the frame would show the file in place of the text.
      if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
    });
    editor.on('drop', (event) => this.handleDrop(event));
    // Undo, and the HTML source, may bring the data back.
    editor.on('ChangeContent', (change) => {
      if (!change) queueMicrotask(() => this.replaceUploaded());
    });
  }

  override dispose(): void {
    this.uploader?.dispose();
    super.dispose();
  }

  private createUploader(config: FileUploaderConfig): FileUploader {
    const uploader = new FileUploader({ ...config });
    uploader.on('UploadFileSuccess', (bean) => this.finish(getFile(bean), bean.getResult()));
    // The picture stays in the draft as data.
    uploader.on('UploadFileError', (bean) => void this.dataUrls.delete(getFile(bean)));
    return uploader;
  }

  private handleDrop(event: DragEvent): void {
    const files = [...(event.dataTransfer?.files ?? [])];
    if (files.length === 0) return;
    event.preventDefault();
    const images = files.filter(({ type }) => type.startsWith('image/'));
    const place = this.editor.getDoc().caretPositionFromPoint(event.clientX, event.clientY);
    if (images.length === 0 || !place) return;
    const range = this.editor.selection.getRange();
    range.setStart(place.offsetNode, place.offset).collapse(true).select();
    this.insertFiles(images);
  }

  private insertFiles(files: readonly File[]): void {
    this.editor.fire('WaitForPaste', this.readAndInsert(files));
  }

  private async readAndInsert(files: readonly File[]): Promise<void> {
    const results = await Promise.all(files.map(blobToDataUrl));
    if (this.objectDisposed) return;
    const images = files.flatMap((file, index) => {
      const result = results[index];
      return result?.isOk() ? [{ file, src: result.value }] : [];
    });
    if (images.length === 0) return;
    // The service may take what it has refused before.
    this.uploaded = this.uploaded.filter(
      ({ dataUrl, result }) => result || !images.some(({ src }) => src === dataUrl),
    );
    const html = images.map(({ src }) => element('img', { src })).join('');
    this.editor.execCommand('inserthtml', html).then(() => {
      for (const { file, src } of images) this.dataUrls.set(file, src);
      this.uploader?.appendUploadFiles(images.map(({ file }) => file));
    });
  }

  private finish(file: unknown, result: unknown): void {
    const dataUrl = this.dataUrls.get(file);
    this.dataUrls.delete(file);
    if (this.objectDisposed || !dataUrl || hasDataUrl(result)) return;
    this.uploaded.push({ dataUrl, result });
    this.replaceUploaded();
  }

  private replaceUploaded(): void {
    const { editor, uploaded } = this;
    if (this.objectDisposed || uploaded.length === 0) return;
    const images = domUtils.find(editor.getBody(), 'img', true) as HTMLImageElement[];
    const replacements = images.flatMap((image) => {
      const src = image.getAttribute('src');
      const found = uploaded.find(({ dataUrl }) => dataUrl === src);
      return found ? [{ image, result: found.result }] : [];
    });
    if (replacements.length === 0) return;
    const record = (context: AddUndoContext) => {
      if (editor.hasCommand('addundo')) editor.execCommand('addundo', context);
    };
    record({});
    for (const { image, result } of replacements) {
      // The service has refused the file, and the user has been told.
      if (!result) image.remove();
      else insertInPlaceOf(editor, image, () => editor.fire('InsertUploadImage', result));
    }
    record({ isSameLevel: true });
  }
}

const getFile = (bean: unknown) => (bean instanceof QueuedFile ? bean.cfg_file : null);

/** The upload failed on the way, not at the service. */
function hasDataUrl(result: unknown): boolean {
  return typeof result === 'object' && result !== null && 'localDataUrl' in result;
}
