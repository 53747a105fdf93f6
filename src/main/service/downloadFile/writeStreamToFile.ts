import { createWriteStream } from 'node:fs';
import { basename, resolve } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { createKeyedQueue } from 'corvane-utils';
import { renameFile, unlinkFile } from '../../utils/fileOperations/index.ts';

export type StreamWriter = (write: {
  stream: Readable;
  finalFilePath: string;
  /** The permissions of the new file, if not the usual ones. */
  mode?: number;
}) => Promise<EitherResult<void>>;

/** Marks a file that is still being written. */
export const downloadingSuffix = '.corvanedownloading';

const runForTarget = createKeyedQueue();

/** Writes beside the target and renames, so that a failure leaves an existing file untouched. */
export const writeReadableStreamToFileWithDownloadingStatus: StreamWriter = ({
  stream,
  finalFilePath,
  mode,
}) => {
  // A failure while the write waits for its turn is reported by the pipeline.
  stream.on('error', () => undefined);
  return runForTarget(resolve(finalFilePath), async () => {
    const downloadingPath = `${finalFilePath}${downloadingSuffix}`;
    const written = await pipeToFile(stream, downloadingPath, mode);
    const renamed = written ?? (await renameFile(downloadingPath, basename(finalFilePath)));
    if (renamed.isErr()) await unlinkFile(downloadingPath);
    return renamed;
  });
};

/** Writing straight into the target would destroy the file that a failed download was to replace. */
export const writeReadableStreamToFile = writeReadableStreamToFileWithDownloadingStatus;

/** Resolves to the failure, if any, once the file is closed. */
async function pipeToFile(stream: Readable, path: string, mode?: number) {
  const file = createWriteStream(path, { flush: true, mode });
  const closed = new Promise<void>((done) => file.once('close', done));
  try {
    await pipeline(stream, file);
    return undefined;
  } catch (cause) {
    file.destroy();
    const code = GlobalErrCode.DOWNLOAD_FILE_FROM_REMOTE_FAILED;
    return err({ code, reason: 'stream pipeline error', cause });
  } finally {
    await closed;
  }
}
