import { createUploadFileToTemporaryStorageFn } from 'corvane-core-sdk/dom';
import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import { blobToDataUrl } from 'corvane-utils/dom';
import { BaseObject, Deferred, type QueuedFile } from 'webmail-ravelin';
import type { Editor, EditorPluginClass } from 'webmail-ravelin/editor';
import { buildDownloadTempUrl } from '#web/service/attachmentAccess/buildDownloadTempUrl.ts';

/** What uploading takes, and the parts of an uploaded picture's URL. */
export type UploadDependencies = Parameters<typeof createUploadFileToTemporaryStorageFn>[0] & {
  email: string;
  internalLinkPathPrefix: string;
  /** Whether pictures go into the draft instead. */
  areEmbedded?: () => boolean;
};

export interface ImageUpload extends UploadDependencies {
  onError: (error: BasicError) => void;
}

export interface UploadResult {
  fileName: string;
  /** Empty if the picture is only in the draft. */
  tempUrl: string;
  localDataUrl?: string;
}

type UploadProcessor = (
  bean: Pick<QueuedFile, 'getFile' | 'setLoaded'>,
) => Deferred<UploadResult | undefined>;

/**
 * Uploads pictures of the editor's upload queue. Without a connection, the whole picture goes into
 * the draft. Any other failure is reported, and gives no result.
 */
export function getUploadProcessor(
  dependencies: UploadDependencies,
  onError: (error: BasicError) => void = () => undefined,
): UploadProcessor {
  const upload = createUploadFileToTemporaryStorageFn(dependencies);

  async function keepInDraft(file: File): Promise<UploadResult | undefined> {
    const dataUrl = await blobToDataUrl(file);
    if (dataUrl.isOk()) return { fileName: file.name, tempUrl: '', localDataUrl: dataUrl.value };
    onError(dataUrl.value);
    return undefined;
  }

  return (bean) => {
    const { originalFile: file } = bean.getFile();
    const result = new Deferred<UploadResult | undefined>();
    if (!file || 'form' in file) {
      result.reject();
      const code = GlobalErrCode.IMAGE_UPLOAD_INVALID_FILE_ERROR;
      onError({ code, reason: 'file is undefined' });
      return result;
    }
    if (dependencies.areEmbedded?.()) {
      void keepInDraft(file).then((kept) => result.resolve(kept));
      return result;
    }
    upload(file, {
      onProgress: ({ loaded, total }) => bean.setLoaded(total === 0 ? 0 : loaded / total),
      async onFinish(location) {
        if (location.isOk()) {
          result.resolve({ fileName: file.name, tempUrl: location.value });
          return;
        }
        onError(location.value);
        const isOffline =
          location.value.code ===
          GlobalErrCode.ATTACHMENT_UPLOAD_TEMP_FILE_FAILED_REQUEST_UNKNOWN_ERROR;
        result.resolve(isOffline ? await keepInDraft(file) : undefined);
      },
    });
    return result;
  };
}

/** Inserts the pictures that the editor has uploaded. */
export function createImageUploadExtPlugin(
  { email, internalLinkPathPrefix }: UploadDependencies,
  toDisplaySrc: (src: string) => string,
): EditorPluginClass {
  return class ImageUploadExt extends BaseObject {
    static override className = 'ImageUploadExt';

    preparePlugin(editor: Editor): void {
      editor.on('InsertUploadImage', (data) => {
        const result = data as UploadResult | undefined;
        if (!result || this.objectDisposed) return;
        const { fileName, tempUrl, localDataUrl } = result;
        const src =
          localDataUrl ?? buildDownloadTempUrl(email, fileName, tempUrl, internalLinkPathPrefix);
        editor.execCommand('insertimage', toDisplaySrc(src));
      });
    }
  };
}
