/*
 * Reads a file chunk by chunk and returns the digest of its content, or stops early when
 * cancelled. hashFile owns the handle and the borrowed buffer, while hashContent just reads and
 * hashes, so each of its exits leads back to the one closeFile call.
 */
import { createHash } from 'node:crypto';
import type { FileHandle } from 'node:fs/promises';
import { closeFile, openFile, readFileChunk } from '../../../utils/fileOperations/index.ts';
import { fileSystemFailure } from '../fileSystemFailure.ts';
import {
  type Cancellable,
  cancelled,
  completed,
  type IsCancellationRequested,
} from './cancellable.ts';
import { withChunkBuffer } from './chunkBuffer.ts';

/** The SHA-256 digest of a file's content in lower-case hexadecimal digits. */
export async function hashFile(
  filePath: string,
  isCancellationRequested: IsCancellationRequested,
): Promise<Cancellable<string>> {
  const opened = await openFile(filePath, 'r');
  if (opened.isErr()) {
    return fileSystemFailure('Failed to open a file while verifying migrated data.', opened.value);
  }
  const handle = opened.value;
  const hashed = await withChunkBuffer((buffer) =>
    hashContent(handle, buffer, isCancellationRequested),
  );
  const closed = await closeFile(handle);
  // A failed read outranks a failed close. A failed close still turns a finished digest, and even
  // a cancellation, into an error.
  if (hashed.isErr() || closed.isOk()) return hashed;
  return fileSystemFailure(
    hashed.value.status === 'cancelled'
      ? 'Failed to close a verification file after cancellation.'
      : 'Failed to close a verified migration file.',
    closed.value,
  );
}

async function hashContent(
  handle: FileHandle,
  buffer: Buffer,
  isCancellationRequested: IsCancellationRequested,
): Promise<Cancellable<string>> {
  const digest = createHash('sha256');
  for (;;) {
    if (await isCancellationRequested()) return cancelled;
    const read = await readFileChunk(handle, buffer, 0, buffer.length);
    if (read.isErr()) {
      return fileSystemFailure('Failed to read a file while verifying migrated data.', read.value);
    }
    if (read.value === 0) return completed(digest.digest('hex'));
    // Only the part just read may be hashed: the buffer is reused, and behind a short chunk it
    // still holds older bytes.
    digest.update(buffer.subarray(0, read.value));
  }
}
