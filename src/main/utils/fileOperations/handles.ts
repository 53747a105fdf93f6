import { type FileHandle, open } from 'node:fs/promises';
import { GlobalErrCode } from 'corvane-err-utils';
import { attempt, type FileResult } from './attempt.ts';

const { IO_ACCESS_FILE_ERROR, IO_READ_FILE_ERROR, IO_WRITE_FILE_ERROR } = GlobalErrCode;

/** Opens a file; `mode` gives the permissions of one that is created. */
export function openFile(
  filePath: string,
  flags: string,
  mode?: number,
): Promise<FileResult<FileHandle>> {
  const reason = `Failed to open file: ${filePath}.`;
  return attempt({ code: IO_ACCESS_FILE_ERROR, reason, known: true, withCause: true }, () =>
    open(filePath, flags, mode),
  );
}

/** Fills a part of the buffer from the handle's position; returns 0 at the end of the file. */
export function readFileChunk(
  handle: FileHandle,
  buffer: Uint8Array,
  offset: number,
  length: number,
): Promise<FileResult<number>> {
  const reason = 'Failed to read an open file.';
  return attempt({ code: IO_READ_FILE_ERROR, reason, withCause: true }, async () => {
    const { bytesRead } = await handle.read(buffer, offset, length, null);
    return bytesRead;
  });
}

/** Writes a part of the buffer at the handle's position; the response can be less than `length`. */
export function writeFileChunk(
  handle: FileHandle,
  buffer: Uint8Array,
  offset: number,
  length: number,
): Promise<FileResult<number>> {
  const reason = 'Failed to write an open file.';
  return attempt({ code: IO_WRITE_FILE_ERROR, reason, known: true, withCause: true }, async () => {
    const { bytesWritten } = await handle.write(buffer, offset, length, null);
    return bytesWritten;
  });
}

/** Makes sure that what was written has reached the disk. */
export function syncFile(handle: FileHandle): Promise<FileResult<void>> {
  const reason = 'Failed to sync an open file.';
  return attempt({ code: IO_WRITE_FILE_ERROR, reason, known: true, withCause: true }, () =>
    handle.sync(),
  );
}

/** Closes an open file. */
export function closeFile(handle: FileHandle): Promise<FileResult<void>> {
  const reason = 'Failed to close an open file.';
  return attempt({ code: IO_ACCESS_FILE_ERROR, reason, withCause: true }, () => handle.close());
}
