import { createHash } from 'node:crypto';
import { constants, createReadStream, type Dirent, type Stats } from 'node:fs';
import {
  access,
  lstat,
  mkdir,
  mkdtemp,
  readdir,
  realpath,
  rename,
  rm,
  stat,
  unlink,
  utimes,
} from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { attempt, type FileResult, isMissing } from './attempt.ts';
import { syncDirectoryOnDisk } from './syncDirectoryOnDisk.ts';

const {
  IO_ACCESS_FILE_ERROR,
  IO_CREATE_FOLDER_ERROR,
  IO_READ_FILE_ERROR,
  IO_RENAME_FILE_ERROR,
  IO_UNLINK_FILE_ERROR,
  IO_WRITE_FILE_ERROR,
} = GlobalErrCode;

/** Deletes a file. */
export function unlinkFile(filePath: string): Promise<FileResult<void>> {
  const reason = `unlink file ${filePath} failed.`;
  return attempt({ code: IO_UNLINK_FILE_ERROR, reason, known: true, withCause: true }, () =>
    unlink(filePath),
  );
}

/** Renames a file within its directory. */
export function renameFile(filePath: string, newName: string): Promise<FileResult<void>> {
  const targetFilePath = join(dirname(filePath), newName);
  const reason = `rename file ${filePath} to ${targetFilePath} failed.`;
  return attempt({ code: IO_RENAME_FILE_ERROR, reason }, () => rename(filePath, targetFilePath));
}

/** Creates a directory with its parents, unless the path exists. */
export async function ensureDir(dir: string): Promise<FileResult<void>> {
  const reason = `ensure dir ${dir} failed`;
  const exists = await attempt({ code: IO_ACCESS_FILE_ERROR, reason }, () => pathExists(dir));
  if (exists.isErr()) return exists;
  if (exists.value) return ok(undefined);
  return attempt({ code: IO_CREATE_FOLDER_ERROR, reason }, async () => {
    await mkdir(dir, { recursive: true });
  });
}

/** Removes a directory with all that is in it; a missing one is fine. */
export function removeDirRecursive(dir: string): Promise<FileResult<void>> {
  return attempt({ code: IO_WRITE_FILE_ERROR, reason: `remove dir ${dir} failed` }, () =>
    rm(dir, { recursive: true, force: true }),
  );
}

/** Creates a directory whose name is the prefix and six random characters. */
export function makeTemporaryDirectory(prefix: string): Promise<FileResult<string>> {
  const reason = `Failed to create temporary directory with prefix: ${prefix}.`;
  return attempt({ code: IO_CREATE_FOLDER_ERROR, reason, known: true, withCause: true }, () =>
    mkdtemp(prefix),
  );
}

/** Whether a path exists, of whatever kind. */
export function checkFileExists(filePath: string): Promise<FileResult<boolean>> {
  const reason = `check file existence ${filePath} failed`;
  return attempt({ code: IO_ACCESS_FILE_ERROR, reason }, () => pathExists(filePath));
}

/** Whether a path is a directory, also through a link. */
export function checkDirExists(dirPath: string): Promise<FileResult<boolean>> {
  const reason = `check directory existence ${dirPath} failed`;
  return attempt({ code: IO_ACCESS_FILE_ERROR, reason }, async () => {
    const status = await orMissing(stat(dirPath));
    return status?.isDirectory() ?? false;
  });
}

/** A file's size in bytes. */
export function getFileSize(filePath: string): Promise<FileResult<number>> {
  const reason = `get file size of ${filePath} failed.`;
  return attempt({ code: IO_ACCESS_FILE_ERROR, reason }, async () => (await stat(filePath)).size);
}

/** The MD5 digest of a file's content in lower-case hexadecimal digits. */
export function calculateFileMd5(filePath: string): Promise<FileResult<string>> {
  const reason = `calculate md5 for ${filePath} failed`;
  return attempt({ code: IO_ACCESS_FILE_ERROR, reason }, async () => {
    const digest = createHash('md5');
    await pipeline(createReadStream(filePath), digest);
    return digest.digest('hex');
  });
}

/** What stands at a path; a final link is described itself. */
export function lstatPath(filePath: string): Promise<FileResult<Stats>> {
  return attempt(inspection(filePath), () => lstat(filePath));
}

/** What stands at a path, or nothing where it is missing. */
export function lstatPathOrMissing(filePath: string): Promise<FileResult<Stats | undefined>> {
  return attempt(inspection(filePath), () => orMissing(lstat(filePath)));
}

/** The path with all links resolved. */
export function resolveRealPath(filePath: string): Promise<FileResult<string>> {
  const reason = `Failed to resolve real path: ${filePath}.`;
  return attempt({ code: IO_ACCESS_FILE_ERROR, reason, withCause: true }, () => realpath(filePath));
}

/** The entries of a directory, each with its name and kind. */
export function readDirectory(directoryPath: string): Promise<FileResult<Dirent[]>> {
  const reason = `Failed to read directory: ${directoryPath}.`;
  return attempt({ code: IO_READ_FILE_ERROR, reason, withCause: true }, () =>
    readdir(directoryPath, { withFileTypes: true }),
  );
}

/** Creates a directory with the given permissions. */
export function makeDirectory(
  directoryPath: string,
  recursive: boolean,
  mode: number,
): Promise<FileResult<void>> {
  const reason = `Failed to create directory: ${directoryPath}.`;
  return attempt(
    { code: IO_CREATE_FOLDER_ERROR, reason, known: true, withCause: true },
    async () => {
      await mkdir(directoryPath, { recursive, mode });
    },
  );
}

/** Removes a directory with all that is in it, for good; a missing one is an error. */
export function removeDirectory(directoryPath: string): Promise<FileResult<void>> {
  const reason = `Failed to remove directory: ${directoryPath}.`;
  return attempt({ code: IO_WRITE_FILE_ERROR, reason, withCause: true }, async () => {
    await rm(directoryPath, { recursive: true });
    await syncDirectoryOnDisk(dirname(directoryPath));
  });
}

/** Moves a path to another place on the same volume. */
export function renamePath(sourcePath: string, targetPath: string): Promise<FileResult<void>> {
  const reason = `Failed to rename ${sourcePath} to ${targetPath}.`;
  return attempt({ code: IO_RENAME_FILE_ERROR, reason, known: true, withCause: true }, () =>
    rename(sourcePath, targetPath),
  );
}

/** Sets a file's access and modification times, in seconds since 1970. */
export function updateFileTimes(
  filePath: string,
  atimeSeconds: number,
  mtimeSeconds: number,
): Promise<FileResult<void>> {
  const reason = `Failed to update file timestamps: ${filePath}.`;
  return attempt({ code: IO_WRITE_FILE_ERROR, reason, known: true, withCause: true }, () =>
    utimes(filePath, atimeSeconds, mtimeSeconds),
  );
}

/** Makes sure that a directory's entries have reached the disk. */
export function syncDirectory(directoryPath: string): Promise<FileResult<void>> {
  const reason = `Failed to sync directory: ${directoryPath}.`;
  return attempt({ code: IO_WRITE_FILE_ERROR, reason, known: true, withCause: true }, () =>
    syncDirectoryOnDisk(directoryPath),
  );
}

/** Succeeds when the process may write into the directory. */
export function checkDirectoryWritable(directoryPath: string): Promise<FileResult<void>> {
  const reason = `Directory is not writable: ${directoryPath}.`;
  return attempt({ code: IO_ACCESS_FILE_ERROR, reason, withCause: true }, () =>
    access(directoryPath, constants.W_OK),
  );
}

function inspection(filePath: string) {
  const reason = `Failed to inspect path: ${filePath}.`;
  return { code: IO_ACCESS_FILE_ERROR, reason, withCause: true };
}

async function pathExists(path: string): Promise<boolean> {
  return (await orMissing(stat(path))) !== undefined;
}

async function orMissing<T>(status: Promise<T>): Promise<T | undefined> {
  try {
    return await status;
  } catch (exception) {
    if (isMissing(exception)) return undefined;
    throw exception;
  }
}
