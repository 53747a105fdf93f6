/*
 * Sorts a directory's regular files by modification time, reads the end of each within one shared
 * byte budget, redacts it and gzips the joined parts in memory. Trouble with a single file is
 * collected as an issue beside the result, and becomes an error only when no file gave any
 * content. The variant with a size limit builds the full archive first and, if that is too big,
 * builds once more with a raw budget scaled by the compression ratio it has just seen.
 */
import type { Dirent } from 'node:fs';
import { open, readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isMissingFile, messageOf } from '../../utils/exceptions.ts';
import { redactLogContent } from './redactLogContent.ts';

/** Both generations of a full log file. */
export const MAX_RAW_LOG_BYTES = 10 * 1024 * 1024;

/**
 * A minimum, not a maximum: a slice runs on to the next newline, so a very long line is still
 * redacted in one go.
 */
const sliceBytes = 256 * 1024;

const attachmentLimitCode = 'DESKTOP_COLLECT_LOGS_ATTACHMENT_LIMIT';

const { DESKTOP_COLLECT_LOGS_EMPTY: empty, DESKTOP_COLLECT_LOGS_FAILED: failed } = GlobalErrCode;

export interface LogsArchive {
  /** Gzipped. */
  content: Buffer;
  /** Files that were left out, and notes on trimming. */
  issues: BasicError[];
  /**
   * Counted after redaction and with the headers, so it can exceed the raw budget.
   */
  rawBytes: number;
}

/** Packs the redacted tails of the newest log files, until `rawBudget` bytes are used. */
export async function buildLogsArchive(
  directory: string,
  rawBudget = MAX_RAW_LOG_BYTES,
): Promise<EitherResult<LogsArchive>> {
  const issues: BasicError[] = [];
  const names = await listNewestFirst(directory, issues);
  if (names.isErr()) return names;

  const parts: Buffer[] = [];
  let rawBytes = 0;
  for (const name of names.value) {
    // The budget limits what is read, while headers and masks are added on top. Stopping here
    // keeps the remainder passed to the next read above zero.
    if (rawBytes >= rawBudget) break;
    const tail = await readLogFileWithinBudget(join(directory, name), rawBudget - rawBytes);
    if (tail.isErr()) {
      // A file that fails uses up no budget, so an older one can take its place.
      issues.push(tail.value);
      continue;
    }
    const header = Buffer.from(`\n\n===== ${name} =====\n\n`);
    const content = await redactInSlices(tail.value);
    parts.push(header, content);
    rawBytes += header.length + content.length;
  }

  if (parts.length === 0) {
    // The first issue stands for them all. Without any, there was no file to try or no budget to
    // read with.
    const [cause] = issues;
    if (!cause) return err({ code: empty, reason: 'no readable log files' });
    return err({ code: failed, reason: 'no readable log files because log IO failed', cause });
  }
  try {
    return ok({ content: await promisify(gzip)(Buffer.concat(parts)), issues, rawBytes });
  } catch (cause) {
    return err({ code: failed, reason: 'gzip logs failed', cause });
  }
}

/** Like `buildLogsArchive`, trimmed so that the compressed archive has at most `budget` bytes. */
export async function buildLogsArchiveWithinBudget(
  directory: string,
  budget: number,
): Promise<EitherResult<LogsArchive>> {
  const limit = (reason: string) => ({ code: attachmentLimitCode, reason });
  if (budget <= 0) return err(limit('diagnostic logs omitted: no attachment budget remains'));
  const full = await buildLogsArchive(directory);
  if (full.isErr() || full.value.content.length <= budget) return full;

  // Assumes that the shorter tails compress about as well, less a tenth as margin. With 1,000,000
  // raw bytes, 200,000 gzipped and a budget of 100,000, this gives 450,000.
  const scaled = Math.floor((full.value.rawBytes * budget * 0.9) / full.value.content.length);
  const trimmed = await buildLogsArchive(directory, Math.max(1, scaled));
  if (trimmed.isErr()) return trimmed;
  const { content, issues } = trimmed.value;
  // The ratio was an estimate, so the second archive is measured too; there is no third attempt.
  if (content.length > budget) {
    return err(
      limit(
        `diagnostic logs omitted: gzip size ${content.length} exceeds remaining attachment budget ${budget}`,
      ),
    );
  }
  const note = limit('diagnostic logs were trimmed to fit attachment size limit');
  return ok({ ...trimmed.value, issues: [...issues, note] });
}

/** The last `budget` bytes of a file. */
export async function readLogFileWithinBudget(
  path: string,
  budget: number,
): Promise<EitherResult<Buffer>> {
  try {
    await using file = await open(path);
    const { size } = await file.stat();
    const tail = Buffer.alloc(Math.min(size, budget));
    let filled = 0;
    while (filled < tail.length) {
      // Counts from the size seen at opening, so lines appended meanwhile don't shift the tail.
      // For 10 bytes and a budget of 4, reading starts at 6.
      const position = size - tail.length + filled;
      const { bytesRead } = await file.read(tail, filled, tail.length - filled, position);
      // The file has shrunk since its size was taken; without this the loop would never end.
      if (bytesRead === 0) break;
      filled += bytesRead;
    }
    if (filled > 0) return ok(tail.subarray(0, filled));
    return err({
      code: empty,
      reason: `log file returned no readable content after open: ${path}`,
    });
  } catch (cause) {
    const reason = `read log file failed for ${path}: ${messageOf(cause)}`;
    return err({ code: GlobalErrCode.IO_READ_FILE_ERROR, reason });
  }
}

/** Redacts whole lines at a time, so that megabytes of log don't block the event loop. */
async function redactInSlices(content: Buffer): Promise<Buffer> {
  const slices: Buffer[] = [];
  for (let start = 0; start < content.length; await nextTurn()) {
    // Without a further newline, -1 + 1 is 0 and the slice takes the rest. Cutting inside a line
    // could part a secret from the label that the rules look for.
    const end = content.indexOf('\n', start + sliceBytes) + 1 || content.length;
    slices.push(redactLogContent(content.subarray(start, end)));
    start = end;
  }
  return Buffer.concat(slices);
}

async function listNewestFirst(
  directory: string,
  issues: BasicError[],
): Promise<EitherResult<string[]>> {
  let entries: Dirent[];
  try {
    entries = await readdir(directory, { withFileTypes: true });
  } catch (cause) {
    // A directory that doesn't exist counts as having no logs, not as a failure.
    if (isMissingFile(cause))
      return err({ code: empty, reason: `logs dir not accessible: ${directory}` });
    return err({
      code: failed,
      reason: `read logs dir failed for ${directory}: ${messageOf(cause)}`,
    });
  }
  const files: { name: string; mtimeMs: number }[] = [];
  for (const { name } of entries.filter((entry) => entry.isFile())) {
    const path = join(directory, name);
    try {
      files.push({ name, mtimeMs: (await stat(path)).mtimeMs });
    } catch (cause) {
      const reason = `stat log file failed for ${path}: ${messageOf(cause)}`;
      // A file that disappears between listing and stat costs only itself.
      issues.push({ code: GlobalErrCode.IO_ACCESS_FILE_ERROR, reason });
    }
  }
  return ok(files.sort((a, b) => b.mtimeMs - a.mtimeMs).map(({ name }) => name));
}
