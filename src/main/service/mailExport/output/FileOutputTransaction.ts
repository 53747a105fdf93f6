import { type FileHandle, link } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { RandomAccessSink } from 'pst-file-writer';
import { getLogger } from '../../../monitor/logger.ts';
import { attempt, type FileResult } from '../../../utils/fileOperations/attempt.ts';
import {
  closeFile,
  openFile,
  renamePath,
  syncDirectory,
  syncFile,
  unlinkFile,
} from '../../../utils/fileOperations/index.ts';
import { chooseUniqueFilePath, createUnfinishedPath } from './outputPath.ts';

const logger = getLogger('main.service.mailExport');

const OWNER_ONLY = 0o600;

/** A file that appears under its name only when it is complete, and never replaces another. */
export class FileOutputTransaction {
  readonly sink: RandomAccessSink & { sync(): Promise<EitherResult<unknown>> };
  readonly #file: FileHandle;
  readonly #unfinishedPath: string;
  readonly #targetPath: string;

  private constructor(file: FileHandle, unfinishedPath: string, targetPath: string) {
    this.#file = file;
    this.#unfinishedPath = unfinishedPath;
    this.#targetPath = targetPath;
    this.sink = {
      write: (bytes, offset) => writeAt(file, bytes, offset),
      sync: () => syncFile(file),
    };
  }

  static async create(targetPath: string): Promise<EitherResult<FileOutputTransaction>> {
    const unfinishedPath = createUnfinishedPath(targetPath);
    const file = await openFile(unfinishedPath, 'wx', OWNER_ONLY);
    return file.applyOnOk((file) => new FileOutputTransaction(file, unfinishedPath, targetPath));
  }

  async discard(): Promise<EitherResult<unknown>> {
    const closed = await closeFile(this.#file);
    const removed = await unlinkFile(this.#unfinishedPath);
    return removed.isErr() ? removed : closed;
  }

  /** Resolves to the file's path, which is numbered if the target exists. A failure discards. */
  async publish(): Promise<EitherResult<string>> {
    const closed = await closeFile(this.#file);
    const published = closed.isErr() ? closed : await this.#takeFreeName();
    const cleanup = published.isOk()
      ? await syncDirectory(dirname(this.#targetPath))
      : await unlinkFile(this.#unfinishedPath);
    if (cleanup.isErr()) logger.warn('finishing the export file failed', cleanup.value);
    return published;
  }

  async #takeFreeName(): Promise<EitherResult<string>> {
    const target = { directory: dirname(this.#targetPath), fileName: basename(this.#targetPath) };
    for (;;) {
      const path = await chooseUniqueFilePath(target);
      if (path.isErr()) return path;
      const moved = await moveWithoutReplacing(this.#unfinishedPath, path.value);
      if (moved.isOk()) return path;
      if (moved.value.errnoException?.code !== 'EEXIST') return moved;
    }
  }
}

async function moveWithoutReplacing(from: string, to: string): Promise<FileResult<unknown>> {
  const failure = { code: GlobalErrCode.IO_RENAME_FILE_ERROR, reason: `Failed to link ${to}.` };
  const linked = await attempt(failure, () => link(from, to));
  if (linked.isOk()) {
    const removed = await unlinkFile(from);
    if (removed.isErr()) logger.warn('the export file keeps its temporary name', removed.value);
    return linked;
  }
  // FAT and some network drives have no hard links: reserve the name, then replace that file.
  const reserved = await openFile(to, 'wx', OWNER_ONLY);
  if (reserved.isErr()) return reserved;
  await closeFile(reserved.value);
  const renamed = await renamePath(from, to);
  if (renamed.isErr()) await unlinkFile(to);
  return renamed;
}

async function writeAt(file: FileHandle, bytes: Uint8Array, fileOffset: bigint) {
  const start = toSafeNumber(fileOffset, 'File offset');
  if (start.isErr()) return start;
  const code = GlobalErrCode.IO_WRITE_FILE_ERROR;
  const reason = 'Failed to write the PST file.';
  return attempt({ code, reason, known: true, withCause: true }, async () => {
    for (let done = 0; done < bytes.length; ) {
      done += (await file.write(bytes, done, bytes.length - done, start.value + done)).bytesWritten;
    }
  });
}

export function toSafeNumber(value: bigint, label: string): EitherResult<number> {
  if (value >= 0n && value <= Number.MAX_SAFE_INTEGER) return ok(Number(value));
  const code = GlobalErrCode.PST_WRITER_FILE_RANGE_UNSUPPORTED;
  return err({ code, reason: `${label} exceeds the range of the file-system interface` });
}
