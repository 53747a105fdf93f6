/*
 * Copies one file of the user data and returns the size and SHA-256 digest of the bytes it read.
 * copyFileWithProgress opens both files, borrows a chunk buffer and leaves the loop to
 * copyContent, which reads and hashes each chunk and hands it to writeAll. The result tells what
 * was read during the copy, not what the manifest entry promised, so copyManifestToDirectory can
 * build its snapshot from it. The target is flushed, then closed, then dated, in that order.
 */
import { createHash } from 'node:crypto';
import type { FileHandle } from 'node:fs/promises';
import { type EitherResult, ok } from 'corvane-err-utils';
import {
  closeFile,
  openFile,
  readFileChunk,
  syncFile,
  updateFileTimes,
  writeFileChunk,
} from '../../../utils/fileOperations/index.ts';
import { fileSystemFailure } from '../fileSystemFailure.ts';
import {
  type Cancellable,
  cancelled,
  completed,
  type IsCancellationRequested,
} from './cancellable.ts';
import { withChunkBuffer } from './chunkBuffer.ts';
import type { FileEntry } from './directoryManifest.ts';

/** What was copied: a file that grows meanwhile is longer than its entry says. */
export interface CopiedContent {
  size: number;
  sha256: string;
}

export interface CopyFileOptions {
  sourcePath: string;
  /** Nothing may stand there yet. */
  targetPath: string;
  entry: FileEntry;
  isCancellationRequested: IsCancellationRequested;
  /** Called with the number of bytes that have just been written. */
  onBytesCopied: (bytes: number) => void;
}

/** Copies a file to the disk, not only to its cache, and sums its content up on the way. */
export async function copyFileWithProgress(
  options: CopyFileOptions,
): Promise<Cancellable<CopiedContent>> {
  const { sourcePath, targetPath, entry } = options;
  const source = await openFile(sourcePath, 'r');
  if (source.isErr()) {
    return fileSystemFailure('Failed to open a file of the user data.', source.value);
  }
  // The flag wx makes the open fail when something already stands at the target, so an existing
  // file is not overwritten.
  const target = await openFile(targetPath, 'wx', entry.mode);
  if (target.isErr()) {
    await closeFile(source.value);
    return fileSystemFailure('Failed to create a copied file.', target.value);
  }
  const copied = await withChunkBuffer((buffer) =>
    copyContent({ source: source.value, target: target.value, buffer, ...options }),
  );
  await closeFile(source.value);
  const closed = await closeFile(target.value);
  // An error or a cancellation of the copy outranks a failed close. By now closeFile has been
  // called for both handles, whatever the outcome.
  if (copied.isErr() || copied.value.status === 'cancelled') return copied;
  if (closed.isErr()) return fileSystemFailure('Failed to close a copied file.', closed.value);

  // Caches go by the age of their files.
  const modifiedSeconds = entry.modifiedAt / 1000;
  // Dated after the last write, which would otherwise move the time again. The entry holds
  // milliseconds and the call takes seconds: 1500 becomes 1.5.
  const dated = await updateFileTimes(targetPath, modifiedSeconds, modifiedSeconds);
  return dated.isOk() ? copied : fileSystemFailure('Failed to date a copied file.', dated.value);
}

async function copyContent({
  source,
  target,
  buffer,
  isCancellationRequested,
  onBytesCopied,
}: Pick<CopyFileOptions, 'isCancellationRequested' | 'onBytesCopied'> & {
  source: FileHandle;
  target: FileHandle;
  buffer: Buffer;
}): Promise<Cancellable<CopiedContent>> {
  const digest = createHash('sha256');
  let size = 0;
  for (;;) {
    if (await isCancellationRequested()) return cancelled;
    const read = await readFileChunk(source, buffer, 0, buffer.length);
    if (read.isErr()) {
      return fileSystemFailure('Failed to read a file of the user data.', read.value);
    }
    // Zero bytes mean the end of the file. An empty file ends here in the first round, with size 0
    // and the digest of no input.
    if (read.value === 0) break;
    digest.update(buffer.subarray(0, read.value));
    const written = await writeAll(target, buffer, read.value);
    if (written.isErr()) return written;
    size += read.value;
    // Reported after writeAll has succeeded, so the progress does not run ahead of what was
    // written.
    onBytesCopied(read.value);
  }
  const synced = await syncFile(target);
  if (synced.isErr()) return fileSystemFailure('Failed to save a copied file.', synced.value);
  return completed({ size, sha256: digest.digest('hex') });
}

async function writeAll(
  target: FileHandle,
  buffer: Uint8Array,
  length: number,
): Promise<EitherResult<undefined>> {
  for (let offset = 0; offset < length; ) {
    // One call may write less than it was asked to. With a length of 1000 and a first write of
    // 600, the second call starts at offset 600 and asks for the remaining 400.
    const written = await writeFileChunk(target, buffer, offset, length - offset);
    if (written.isErr()) return fileSystemFailure('Failed to write a copied file.', written.value);
    offset += written.value;
  }
  return ok();
}
