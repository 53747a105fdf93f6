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
  /** The data of pictures, by the URL that they have until they are read. */
  declare private readData: Map<string, string>;
  /** Kept as long as the editor, since the data can come back at any time. */
  declare private uploaded: { dataUrl: string; result: unknown }[];

  initPlugin(editor: Editor): void {
    this.editor = editor;
    this.dataUrls = new Map();
    this.readData = new Map();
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
    for (const url of this.readData?.keys() ?? []) URL.revokeObjectURL(url);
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
    // At once: what is typed while a large picture is read belongs behind it.
    const images = files.map((file) => ({ file, url: URL.createObjectURL(file) }));
    const html = images.map(({ url }) => element('img', { src: url })).join('');
    this.editor.execCommand('inserthtml', html, { isSanitized: true });
    this.editor.fire('WaitForPaste', this.readAndUpload(images));
  }

  private async readAndUpload(images: readonly { file: File; url: string }[]): Promise<void> {
    const results = await Promise.all(images.map(({ file }) => blobToDataUrl(file)));
    if (this.objectDisposed) return;
    for (const [index, { file, url }] of images.entries()) {
      const result = results[index];
      // Without a result, the picture goes.
      if (!result?.isOk()) this.uploaded.push({ dataUrl: url, result: undefined });
      else {
        this.readData.set(url, result.value);
        this.dataUrls.set(file, result.value);
      }
    }
    // The service may take what it has refused before.
    const isNew = new Set(this.dataUrls.values());
    this.uploaded = this.uploaded.filter(({ dataUrl, result }) => result || !isNew.has(dataUrl));
    this.replaceUploaded();
    const files = images.map(({ file }) => file).filter((file) => this.dataUrls.has(file));
    this.uploader?.appendUploadFiles(files);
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
    if (this.objectDisposed) return;
    const images = domUtils.find(editor.getBody(), 'img', true) as HTMLImageElement[];
    const replacements = images.flatMap((image) => {
      const src = image.getAttribute('src') ?? '';
      const data = this.readData.get(src);
      const found = uploaded.find(({ dataUrl }) => dataUrl === (data ?? src));
      return found || data ? [{ image, data, found }] : [];
    });
    if (replacements.length === 0) return;
    const record = (context: AddUndoContext) => {
      if (editor.hasCommand('addundo')) editor.execCommand('addundo', context);
    };
    record({});
    for (const { image, data = '', found } of replacements) {
      if (!found) image.src = data;
      // The service has refused the file, and the user has been told.
      else if (!found.result) image.remove();
      else insertInPlaceOf(editor, image, () => editor.fire('InsertUploadImage', found.result));
    }
    record({ isSameLevel: true });
  }
}

const getFile = (bean: unknown) => (bean instanceof QueuedFile ? bean.cfg_file : null);

/** The upload failed on the way, not at the service. */
function hasDataUrl(result: unknown): boolean {
  return typeof result === 'object' && result !== null && 'localDataUrl' in result;
}
