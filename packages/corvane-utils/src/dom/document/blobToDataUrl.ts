/*
 * Reads a blob into a data URL; a failed read resolves to an `err` that carries the reader's
 * error, instead of rejecting the promise.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

export function blobToDataUrl(blob: Blob): Promise<EitherResult<string>> {
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(ok(String(reader.result)));
    reader.onerror = () =>
      resolve(
        err({
          code: GlobalErrCode.FILE_READER_READ_BLOB_AS_DATAURL_FAILED,
          reason: 'Error occurred reading blob.',
          cause: reader.error,
        }),
      );
    reader.readAsDataURL(blob);
  });
}
