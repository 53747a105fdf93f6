/*
 * Turns a request's description of a file into a File object: bytes are wrapped directly, a path
 * is checked and opened, and another type gives an error value.
 */
import { openAsBlob } from 'node:fs';
import { basename } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { EnvironmentRelatedFile } from 'corvane-request-routes';
import { checkFileExists } from '../../utils/fileOperations/index.ts';

/** Opens a local file that a request names; its content is read only while it is sent. */
export async function resolveFileFromEnvironmentRelatedFileType(
  file: EnvironmentRelatedFile,
): Promise<EitherResult<File>> {
  if (file.type === 'bytes') return ok(new File([file.content], file.name));
  if (file.type !== 'path') {
    return err({
      code: GlobalErrCode.REQUESTCLIENT_UNEXCEPTED_FILE_TYPE,
      reason: `unexcepted file type: ${file.type}`,
    });
  }
  // Checked first so that a missing file gives its own error code; a failed check is passed on as
  // it is.
  const exists = await checkFileExists(file.path);
  if (exists.isErr()) return exists;
  if (!exists.value) {
    return err({ code: GlobalErrCode.FILE_DO_NOT_EXIST, reason: 'file not exist' });
  }
  // The blob refers to the file on disk, so reading it fails if the file is changed afterwards.
  // Only the last part of the path becomes the name.
  return ok(new File([await openAsBlob(file.path)], basename(file.path)));
}
