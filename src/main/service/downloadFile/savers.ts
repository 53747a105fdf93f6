import { basename, join } from 'node:path';
import { addAbortSignal, type Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  ensureDir,
  makeTemporaryDirectory,
  removeDirRecursive,
} from '../../utils/fileOperations/index.ts';
import { retryWithBackOff } from '../../utils/retryWithBackOff.ts';
import { toSafeFileName } from './showSaveDialog.ts';
import {
  type StreamWriter,
  writeReadableStreamToFileWithDownloadingStatus,
} from './writeStreamToFile.ts';

export const previewDirectoryPrefix = 'open-';

export type GetStream = () => Promise<EitherResult<Readable>>;

/** How the user follows and cancels a download. */
export interface DownloadControl {
  /** Called once the target is known. */
  onStart(filename: string): void;
  signal: AbortSignal;
}

/** Decides when to open the stream. Its errors carry the target's `filename` once that is known. */
export type StreamSaver<Saved> = (source: {
  filename: string;
  getStream: GetStream;
  control?: DownloadControl;
}) => Promise<EitherResult<Saved>>;

export interface SaveAsResult {
  filename: string;
  downloadedFilePath: string;
}

export interface CacheResult {
  filename: string;
  filePath: string;
}

/** Each one downloads the file from its beginning. */
const maxRestarts = 4;
const lostConnections: readonly unknown[] = [
  ...['ECONNABORTED', 'ECONNRESET', 'EHOSTUNREACH', 'ENETDOWN', 'ENETUNREACH', 'ETIMEDOUT'],
  'ERR_STREAM_PREMATURE_CLOSE',
];

/** Whether the connection was lost in the middle of a file. */
function isInterrupted(written: EitherResult<unknown>): boolean {
  if (written.isOk()) return false;
  const { code, cause } = written.value;
  return (
    code === GlobalErrCode.DOWNLOAD_FILE_FROM_REMOTE_FAILED &&
    cause instanceof Error &&
    'code' in cause &&
    lostConnections.includes(cause.code)
  );
}

/** Asks for a path first, so that a cancelled dialog costs no request. */
export function createSelectSavePathAndSaveReadableStream(
  selectPath: (defaultFilename: string) => Promise<EitherResult<string | undefined>>,
  write: StreamWriter = writeReadableStreamToFileWithDownloadingStatus,
): StreamSaver<SaveAsResult> {
  const cancelled = (reason: string) =>
    err({ code: GlobalErrCode.ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE, reason });

  return async ({ filename: suggested, getStream, control }) => {
    const selected = await selectPath(suggested);
    if (selected.isErr()) return selected;
    const finalFilePath = selected.value;
    if (!finalFilePath) return cancelled('user cancel select filepath');
    const filename = basename(finalFilePath);
    control?.onStart(filename);
    const signal = control?.signal ?? new AbortController().signal;
    const save = async (open: GetStream) => {
      const stream = await open();
      if (stream.isErr()) return stream;
      return write({ stream: addAbortSignal(signal, stream.value), finalFilePath });
    };
    // Without a connection, the user reads so at once. A download that has begun waits for it.
    let written = await save(getStream);
    for (let restarts = 0; restarts < maxRestarts && isInterrupted(written); restarts += 1) {
      written = await save(() => retryWithBackOff(getStream, signal));
    }
    if (written.isErr()) {
      if (signal.aborted) return cancelled('user cancelled the download');
      return err({ ...written.value, filename });
    }
    return ok({ filename, downloadedFilePath: finalFilePath });
  };
}

/**
 * Saves into a new directory, which keeps files of the same name apart. The file is read-only: edits
 * would be lost with the cache, and so the program that opens it asks where to save them.
 */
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
    mode: 0o400,
  });
  if (written.isOk()) return ok({ filename, filePath });
  await removeDirRecursive(directory.value);
  return err({ ...written.value, filename });
}
