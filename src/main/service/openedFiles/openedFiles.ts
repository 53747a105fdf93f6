import { readFile, rmdir, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { GlobalErrCode } from 'corvane-err-utils';
import { attempt } from '../../utils/fileOperations/attempt.ts';
import {
  calculateFileMd5,
  type FileResult,
  lstatPath,
  readDirectory,
  unlinkFile,
} from '../../utils/fileOperations/index.ts';

/**
 * Each attachment that another program opens has a directory of its own, with a note beside it of what was
 * put there. The program may save the user's work in it, in whatever way, so only the noted file is ever
 * deleted, and only while it is unchanged.
 */
export const openedFilePrefix = 'open-';

const notePathOf = (directory: string) => `${directory}.md5`;
const md5Length = 32;

/** Call it once the file is complete, before another program gets it. */
export async function noteOpenedFile(filePath: string): Promise<FileResult<void>> {
  const digest = await calculateFileMd5(filePath);
  if (digest.isErr()) return digest;
  const reason = `note the opened file ${filePath} failed`;
  return attempt({ code: GlobalErrCode.IO_WRITE_FILE_ERROR, reason, known: true }, () =>
    writeFile(notePathOf(dirname(filePath)), `${digest.value}  ${basename(filePath)}\n`),
  );
}

/** Deletes an opened file with its directory, unless something else is in there. */
export async function removeOpenedFile(directory: string): Promise<FileResult<void>> {
  const code = GlobalErrCode.IO_WRITE_FILE_ERROR;
  const notePath = notePathOf(directory);
  const note = await attempt({ code, reason: `read ${notePath} failed` }, () =>
    readFile(notePath, 'utf8'),
  );
  const entries = await readDirectory(directory);
  for (const { name } of entries.isOk() ? entries.value.filter((entry) => entry.isFile()) : []) {
    const path = join(directory, name);
    // A crash can leave an empty note.
    const isOurs =
      note.isOk() && note.value ? await isNoted(path, note.value) : await isReadOnly(path);
    if (isOurs) await unlinkFile(path);
  }
  const removed = await attempt({ code, reason: `${directory} is not empty` }, () =>
    rmdir(directory),
  );
  if (removed.isOk() && note.isOk()) await unlinkFile(notePath);
  return removed;
}

/** Deletes all opened files of a directory. */
export async function removeOpenedFiles(parentDirectory: string): Promise<void> {
  const entries = await readDirectory(parentDirectory);
  for (const entry of entries.isOk() ? entries.value : []) {
    if (entry.isDirectory()) await removeOpenedFile(join(parentDirectory, entry.name));
  }
}

async function isNoted(path: string, note: string): Promise<boolean> {
  if (note.slice(md5Length) !== `  ${basename(path)}\n`) return false;
  const digest = await calculateFileMd5(path);
  return digest.isOk() && digest.value === note.slice(0, md5Length);
}

/** Without a note, the download was cut off, or an earlier version has made it. */
async function isReadOnly(path: string): Promise<boolean> {
  const status = await lstatPath(path);
  return status.isOk() && (status.value.mode & 0o222) === 0;
}
