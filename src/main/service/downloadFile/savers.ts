import { basename, join } from 'node:path';
import { addAbortSignal, type Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { ensureDir, makeTemporaryDirectory } from '../../utils/fileOperations/index.ts';
import { retryWithBackOff } from '../../utils/retryWithBackOff.ts';
import { noteOpenedFile, openedFilePrefix, removeOpenedFile } from '../openedFiles/openedFiles.ts';
import { toSafeFileName } from './showSaveDialog.ts';
import {
  type StreamWriter,
  writeReadableStreamToFileWithDownloadingStatus,
} from './writeStreamToFile.ts';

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

/**
 * Saves a stream, and opens it again if the connection is lost in the middle. Without one, the user reads so
 * at once, but a download that has begun waits for it.
 */
export async function saveWhole<Saved>(
  getStream: GetStream,
  save: (stream: Readable) => Promise<EitherResult<Saved>>,
  {
    signal = new AbortController().signal,
    maxLossMs,
  }: { signal?: AbortSignal | undefined; maxLossMs?: number },
): Promise<EitherResult<Saved>> {
  async function openAndSave(open: GetStream): Promise<EitherResult<Saved>> {
    const stream = await open();
    return stream.isErr() ? stream : save(addAbortSignal(signal, stream.value));
  }
  let saved = await openAndSave(getStream);
  for (let restarts = 0; restarts < maxRestarts && isInterrupted(saved); restarts += 1) {
    saved = await openAndSave(() => retryWithBackOff(getStream, signal, maxLossMs));
  }
  return saved;
}

/** Asks for a path first, so that a cancelled dialog costs no request. */
export function createSelectSavePathAndSaveReadableStream(
  selectPath: (defaultFilename: string) => Promise<EitherResult<string | undefined>>,
  write: StreamWriter = writeReadableStreamToFileWithDownloadingStatus,
  /** Told of each download once its target is known. */
  track = <Value>(saving: Promise<Value>): Promise<Value> => saving,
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
    const saving = saveWhole(getStream, (stream) => write({ stream, finalFilePath }), {
      signal: control?.signal,
    });
    const written = await track(saving);
    if (written.isErr()) {
      if (control?.signal.aborted) return cancelled('user cancelled the download');
      return err({ ...written.value, filename });
    }
    return ok({ filename, downloadedFilePath: finalFilePath });
  };
}

/**
 * Saves into a new directory, which keeps files of the same name apart. The file is read-only, so that the
 * program that opens it asks where to save edits: few would look for them in a cache.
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
  const directory = await makeTemporaryDirectory(join(cacheDir, openedFilePrefix));
  if (directory.isErr()) return directory;
  const filePath = join(directory.value, filename);
  const written = await writeReadableStreamToFileWithDownloadingStatus({
    stream,
    finalFilePath: filePath,
    mode: 0o400,
  });
  const noted = written.isErr() ? written : await noteOpenedFile(filePath);
  if (noted.isOk()) return ok({ filename, filePath });
  await removeOpenedFile(directory.value);
  return err({ ...noted.value, filename });
}
