/*
 * Finds the newest finished crash dump, keeps one copy of it in the user data folder and reads
 * that copy for feedback. Preserving blocks and swaps the copy in by a rename, while reading is
 * asynchronous and can happen much later. The copy carries the modification time of the dump, and
 * both the age limit and the name of the feedback file come from it. A missing file or folder
 * counts as having no dump; other failures come back as error results.
 */
import {
  copyFileSync,
  type Dirent,
  mkdirSync,
  readdirSync,
  renameSync,
  rmSync,
  type Stats,
  statSync,
  utimesSync,
} from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { DiagnosticsFile } from '#common/bridge/diagnostics.ts';
import { isMissingFile, messageOf } from '../../utils/exceptions.ts';

/**
 * 20 MiB, or 20,971,520 bytes; a dump of exactly this size is still accepted.
 */
export const MAX_FEEDBACK_CRASH_DUMP_BYTES = 20 * 1024 * 1024;
/**
 * Seven days, or 604,800,000 ms.
 */
export const MAX_FEEDBACK_CRASH_DUMP_AGE_MS = 7 * 24 * 60 * 60 * 1000;

export interface CrashDump {
  fullPath: string;
  /**
   * Decides which dump is the newest, and becomes the time of the preserved copy.
   */
  mtimeMs: number;
  size: number;
}

export function getPreservedCrashDumpPath(userDataPath: string): string {
  return join(userDataPath, 'feedback-crash-dumps', 'latest.dmp');
}

/** The newest finished dump. Blocking, so that it ends before the crash reporter takes the folder. */
export function findLatestCrashDump(crashDumpsDir: string): EitherResult<CrashDump | undefined> {
  const directory = join(crashDumpsDir, 'completed');
  let entries: Dirent[];
  try {
    entries = readdirSync(directory, { withFileTypes: true });
  } catch (cause) {
    // Without the folder there is simply no dump, which is no failure.
    if (isMissingFile(cause)) return ok(undefined);
    return err(
      failure('IO_READ_FILE_ERROR', 'read completed crash dump directory', directory, cause),
    );
  }
  let latest: CrashDump | undefined;
  for (const entry of entries) {
    if (!entry.isFile() || extname(entry.name).toLowerCase() !== '.dmp') continue;
    const fullPath = join(directory, entry.name);
    try {
      const { mtimeMs, size } = statSync(fullPath);
      // Of two dumps with the same time, the one listed first stays.
      if (!latest || mtimeMs > latest.mtimeMs) latest = { fullPath, mtimeMs, size };
    } catch (cause) {
      // The file can vanish after the listing; the other dumps still count. Any other error ends
      // the search, even if a dump was already found.
      if (isMissingFile(cause)) continue;
      return err(failure('IO_ACCESS_FILE_ERROR', 'stat completed crash dump', fullPath, cause));
    }
  }
  return ok(latest);
}

/** Keeps a copy of the newest dump for feedback. Without a dump, an earlier copy stays. */
export function preserveLatestCrashDump({
  crashDumpsDir,
  preservedCrashDumpPath,
}: {
  crashDumpsDir: string;
  preservedCrashDumpPath: string;
}): EitherResult<undefined> {
  const latest = findLatestCrashDump(crashDumpsDir);
  if (latest.isErr()) return latest;
  if (!latest.value) return ok();
  const { fullPath, mtimeMs } = latest.value;
  // Lies beside the final file, so that the rename stays on one file system and replaces the
  // earlier copy in one step.
  const temporary = `${preservedCrashDumpPath}.tmp`;
  try {
    // The mode applies only to folders created here. It shuts out other users, as a dump can hold
    // parts of the program's memory.
    mkdirSync(dirname(temporary), { recursive: true, mode: 0o700 });
    copyFileSync(fullPath, temporary);
    // The age limit counts from the crash, not from this copy.
    utimesSync(temporary, new Date(mtimeMs), new Date(mtimeMs));
    // Comes last, so that a reader never meets half a copy or one with a fresh time.
    renameSync(temporary, preservedCrashDumpPath);
    return ok();
  } catch (cause) {
    const error = failure('IO_WRITE_FILE_ERROR', 'preserve crash dump', fullPath, cause);
    return err(cleanupTemporaryFileAfterError(temporary, error));
  }
}

/** The preserved dump, if it is recent and small enough for feedback. */
export async function readPreservedCrashDump({
  preservedCrashDumpPath: path,
  nowMs = Date.now(),
  maxBytes = MAX_FEEDBACK_CRASH_DUMP_BYTES,
  maxAgeMs = MAX_FEEDBACK_CRASH_DUMP_AGE_MS,
}: {
  preservedCrashDumpPath: string;
  nowMs?: number;
  maxBytes?: number;
  maxAgeMs?: number;
}): Promise<EitherResult<DiagnosticsFile | undefined>> {
  let status: Stats;
  try {
    status = await stat(path);
  } catch (cause) {
    if (isMissingFile(cause)) return ok(undefined);
    return err(failure('IO_ACCESS_FILE_ERROR', 'stat preserved crash dump', path, cause));
  }
  const { size, mtime, mtimeMs } = status;
  if (!status.isFile() || size === 0 || size > maxBytes || nowMs - mtimeMs > maxAgeMs) {
    return ok(undefined);
  }
  try {
    // Colons, which Windows refuses in file names, and dots become hyphens: 08:30:00.000Z gives
    // 08-30-00-000Z.
    const filename = `corvane-crash-${mtime.toISOString().replaceAll(/[:.]/g, '-')}.dmp`;
    return ok({ filename, content: await readFile(path) });
  } catch (cause) {
    if (isMissingFile(cause)) return ok(undefined);
    return err(failure('IO_READ_FILE_ERROR', 'read preserved crash dump', path, cause));
  }
}

function cleanupTemporaryFileAfterError(path: string, error: BasicError): BasicError {
  try {
    // `force` accepts that the file was never created, as when making the folder has already
    // failed.
    rmSync(path, { force: true });
    return error;
  } catch (cause) {
    const removal = failure('IO_UNLINK_FILE_ERROR', 'remove crash dump', path, cause);
    // The first error keeps its code; the failed removal only adds to its reason.
    return { ...error, reason: `${error.reason}; ${removal.reason}` };
  }
}

function failure(
  code: keyof typeof GlobalErrCode,
  operation: string,
  path: string,
  cause: unknown,
): BasicError {
  return {
    code: GlobalErrCode[code],
    reason: `${operation} failed for ${path}: ${messageOf(cause)}`,
  };
}
