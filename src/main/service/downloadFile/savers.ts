import { basename, join } from 'node:path';
import type { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  ensureDir,
  makeTemporaryDirectory,
  removeDirRecursive,
} from '../../utils/fileOperations/index.ts';
import { toSafeFileName } from './showSaveDialog.ts';
import {
  type StreamWriter,
  writeReadableStreamToFileWithDownloadingStatus,
} from './writeStreamToFile.ts';

export const previewDirectoryPrefix = 'open-';

export type GetStream = () => Promise<EitherResult<Readable>>;

/** Decides when to open the stream. Its errors carry the target's `filename` once that is known. */
export type StreamSaver<Saved> = (source: {
  filename: string;
  getStream: GetStream;
}) => Promise<EitherResult<Saved>>;

export interface SaveAsResult {
  filename: string;
  downloadedFilePath: string;
}

export interface CacheResult {
  filename: string;
  filePath: string;
}

/** Asks for a path first, so that a cancelled dialog costs no request. */
export function createSelectSavePathAndSaveReadableStream(
  selectPath: (defaultFilename: string) => Promise<string | undefined>,
  write: StreamWriter = writeReadableStreamToFileWithDownloadingStatus,
): StreamSaver<SaveAsResult> {
  return async ({ filename: suggested, getStream }) => {
    const finalFilePath = await selectPath(suggested);
    if (!finalFilePath) {
      const code = GlobalErrCode.ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE;
      return err({ code, reason: 'user cancel select filepath' });
    }
    const filename = basename(finalFilePath);
    const stream = await getStream();
    const written = stream.isErr() ? stream : await write({ stream: stream.value, finalFilePath });
    if (written.isErr()) return err({ ...written.value, filename });
    return ok({ filename, downloadedFilePath: finalFilePath });
  };
}

/** Saves into a new directory, which keeps files of the same name apart. */
export async function saveReadableStreamToCache(save: {
  stream: Readable;
  cacheDir: string;
  filename: string;
}): Promise<EitherResult<CacheResult>> {
  const { stream, cacheDir } = save;
  const filename = toSafeFileName(save.filename);
  if (!filename) {
    const reason = `invalid file name: ${save.filename}`;
    return err({ code: GlobalErrCode.IO_WRITE_FILE_ERROR, reason });
  }
  const ensured = await ensureDir(cacheDir);
  if (ensured.isErr()) return ensured;
  const directory = await makeTemporaryDirectory(join(cacheDir, previewDirectoryPrefix));
  if (directory.isErr()) return directory;
  const filePath = join(directory.value, filename);
  const written = await writeReadableStreamToFileWithDownloadingStatus({
    stream,
    finalFilePath: filePath,
  });
  if (written.isOk()) return ok({ filename, filePath });
  await removeDirRecursive(directory.value);
  return err({ ...written.value, filename });
}
