/*
 * Copies a source through a meter into a randomly named staging file, and renames that file to its
 * digest once size and digest are as expected. Content therefore doesn't appear under its final
 * name half written. A broken or aborted stream, a mismatch and a failed rename all end at the
 * same last line, which removes the staging file and returns the error.
 */
import { randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { createContentMeter, type MeasuredContent } from '../../utils/createContentMeter.ts';
import { getContentPath, removeFileIfExists, type StorePaths } from './storeFiles.ts';

export interface StoreError extends BasicError {
  /** The staging file could not be removed either. */
  cleanupError?: BasicError;
}

export interface StageRequest {
  source: Readable;
  expectedByteSize: number;
  expectedContentHash?: string;
  signal: AbortSignal;
}

export const stagingStreamError = (cause: unknown): StoreError => ({
  code: GlobalErrCode.DESKTOP_RESOURCE_CONTENT_STAGE_FAILED,
  reason: 'Resource content staging stream failed',
  cause,
});

/** Writes and checks a source, and only then moves it to its place under its digest. */
export async function stage(
  paths: StorePaths,
  { source, expectedByteSize, expectedContentHash, signal }: StageRequest,
): Promise<EitherResult<MeasuredContent, StoreError>> {
  const stagingPath = join(paths.partial, randomUUID());
  const meter = createContentMeter();
  // The flag wx refuses to reuse an existing file, and the mode keeps others from reading it.
  // Flushing brings the data to disk before the file closes, so the rename doesn't publish content
  // that is still only in memory.
  const file = createWriteStream(stagingPath, { flags: 'wx', mode: 0o600, flush: true });
  // The listener is attached before the pipeline starts, as a close event that came earlier would
  // leave both waits below hanging.
  const closed = new Promise<void>((done) => file.once('close', done));
  let failure: StoreError;
  try {
    await pipeline(source, meter.stream, file, { signal });
    await closed;
    const staged = meter.getResult();
    const hasExpectedHash = !expectedContentHash || staged?.contentHash === expectedContentHash;
    if (staged?.byteSize === expectedByteSize && hasExpectedHash) {
      await rename(stagingPath, getContentPath(paths, staged.contentHash));
      return ok(staged);
    }
    failure = {
      code: GlobalErrCode.DESKTOP_RESOURCE_CONTENT_STAGED_CONTENT_INVALID,
      reason: 'Resource content differs from its expected size or digest',
    };
  } catch (cause) {
    // The file has to be closed before it is unlinked. After a failed rename it already is, and
    // both lines then do nothing.
    file.destroy();
    await closed;
    failure = stagingStreamError(cause);
  }
  return err(attachCleanupFailure(failure, await removeFileIfExists(stagingPath)));
}

function attachCleanupFailure(error: StoreError, removal: EitherResult<unknown>): StoreError {
  return removal.isOk() ? error : { ...error, cleanupError: removal.value };
}
