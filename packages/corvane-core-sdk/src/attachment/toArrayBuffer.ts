import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

/** Fails for a folder, and for a file that was moved, deleted or changed since it was chosen. */
export async function toArrayBuffer(slice: Blob): Promise<EitherResult<ArrayBuffer>> {
  try {
    return ok(await slice.arrayBuffer());
  } catch (cause) {
    const reason = 'Cannot read attachment block before upload.';
    return err({ code: GlobalErrCode.ATTACHMENT_LOCAL_FILE_READ_FAILED, reason, cause });
  }
}
