import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { EnvironmentRelatedFile } from './records/fileRecord.ts';

/** Reads a page's file into a form that can cross the bridge. Pages never learn a file's path. */
export async function convertToEnvironmentRelatedFileType(
  file: File,
): Promise<EitherResult<EnvironmentRelatedFile>> {
  try {
    const content = new Uint8Array(await file.arrayBuffer());
    return ok({ type: 'bytes', name: file.name, content });
  } catch (cause) {
    const reason = `Cannot read local file: ${file.name}`;
    return err({ code: GlobalErrCode.ATTACHMENT_LOCAL_FILE_READ_FAILED, reason, cause });
  }
}
