import type { Dirent } from 'node:fs';
import { join } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { lstatPath, readDirectory, resolveRealPath } from '../../../utils/fileOperations/index.ts';
import { fileSystemFailure } from '../fileSystemFailure.ts';
import {
  type Cancellable,
  cancelled,
  completed,
  type IsCancellationRequested,
} from './cancellable.ts';

/** A directory or a regular file below a root; its path has "/" between the names everywhere. */
export type ManifestEntry = DirectoryEntry | FileEntry;

export interface DirectoryEntry {
  kind: 'directory';
  relativePath: string;
}

export interface FileEntry {
  kind: 'file';
  relativePath: string;
  size: number;
  /** The permission bits. */
  mode: number;
  /** Milliseconds since 1970. */
  modifiedAt: number;
  /** The same for whatever has happened to the file; nobody can set it back. */
  changedAt: number;
}

/** Lists all directories and files below a root, each directory before what it holds. */
export async function buildDirectoryManifest(
  rootPath: string,
  isCancellationRequested: IsCancellationRequested,
): Promise<Cancellable<ManifestEntry[]>> {
  const entries: ManifestEntry[] = [];
  const directories = [''];
  // The list grows while it is worked through.
  for (const directory of directories) {
    if (await isCancellationRequested()) return cancelled;
    const listed = await readDirectory(toPlatformPath(rootPath, directory));
    if (listed.isErr()) {
      return fileSystemFailure('Failed to list a directory of the user data.', listed.value);
    }
    const found = listed.value.toSorted((a, b) => compareCodeUnits(a.name, b.name));
    const described = await Promise.all(found.map((entry) => describe(rootPath, directory, entry)));
    for (const entry of described) {
      if (entry.isErr()) return entry;
      if (!entry.value) continue;
      entries.push(entry.value);
      if (entry.value.kind === 'directory') directories.push(entry.value.relativePath);
    }
  }
  return completed(entries);
}

/** Where an entry stands on this machine. */
export function toPlatformPath(rootPath: string, relativePath: string): string {
  return join(rootPath, ...relativePath.split('/'));
}

/** Orders texts alike in every language. */
export function compareCodeUnits(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

/** Returns nothing for what is no data: sockets, and the marks that running programs leave. */
async function describe(
  rootPath: string,
  directory: string,
  entry: Dirent,
): Promise<EitherResult<ManifestEntry | undefined>> {
  const relativePath = directory ? `${directory}/${entry.name}` : entry.name;
  const path = toPlatformPath(rootPath, relativePath);
  if (entry.isDirectory()) return ok({ kind: 'directory', relativePath });
  if (entry.isSymbolicLink()) return refuseLinkedData(path);
  if (!entry.isFile()) return ok();
  const status = await lstatPath(path);
  if (status.isErr()) {
    return fileSystemFailure('Failed to inspect a file of the user data.', status.value);
  }
  const { size, mode, mtimeMs, ctimeMs } = status.value;
  return ok({
    kind: 'file',
    relativePath,
    size,
    mode: mode & 0o777,
    modifiedAt: mtimeMs,
    changedAt: ctimeMs,
  });
}

/** A link to data elsewhere can't be moved along; browsers mark their profiles by links to nowhere. */
async function refuseLinkedData(path: string): Promise<EitherResult<undefined>> {
  const target = await resolveRealPath(path);
  if (target.isErr()) {
    if (target.value.errnoException?.code === 'ENOENT') return ok();
    return fileSystemFailure('Failed to follow a link in the user data.', target.value);
  }
  const status = await lstatPath(target.value);
  if (status.isErr()) {
    return fileSystemFailure('Failed to follow a link in the user data.', status.value);
  }
  if (!status.value.isFile() && !status.value.isDirectory()) return ok();
  return err({
    code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_SYMBOLIC_LINK_NOT_SUPPORTED,
    reason: `The user data holds a link to data elsewhere: ${path}.`,
  });
}
