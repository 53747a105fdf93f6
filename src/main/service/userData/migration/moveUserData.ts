import { dirname } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  getAvailableBytes,
  makeDirectory,
  renamePath,
  syncDirectory,
} from '../../../utils/fileOperations/index.ts';
import { fileSystemFailure } from '../fileSystemFailure.ts';
import type { UserDataLocationStore } from '../userDataLocation.ts';
import {
  type Cancellable,
  cancelled,
  completed,
  type IsCancellationRequested,
} from './cancellable.ts';
import { copyManifestToDirectory } from './copyManifestToDirectory.ts';
import { buildDirectoryManifest, type ManifestEntry } from './directoryManifest.ts';
import { summarizeManifest } from './directorySummary.ts';
import { rememberLeftovers, removeLeftovers } from './leftovers.ts';
import { resolveUserDataMigrationStagingPath, validateMigrationPaths } from './migrationPaths.ts';
import type { PreparedUserDataMigration } from './prepareUserDataMigration.ts';
import { verifyDirectoryContents } from './verifyDirectoryContents.ts';

export interface MoveOptions {
  migration: PreparedUserDataMigration;
  location: UserDataLocationStore;
  isCancellationRequested: IsCancellationRequested;
  onProgress: (progress: MoveProgress) => void;
}

export interface MoveProgress {
  step: 'copying' | 'verifying';
  processedBytes: number;
  totalBytes: number;
}

/**
 * Copies the user data to its new place, checks the copy, and makes it the root of later starts.
 * Whatever else happens, the present root stays as it is, and the root. No other process may use
 * the data meanwhile. `removeLeftovers` removes the former root when the new one has served.
 */
export async function moveUserData(options: MoveOptions): Promise<Cancellable<undefined>> {
  const { location, migration } = options;
  // The list of leftovers begins again with each move.
  await removeLeftovers(location, migration.sourcePath);
  const moved = await copyAndSwitch(options);
  // A disk that the copy has filled must be free again before the application starts. Whoever
  // cancels need not wait for that: the application clears up as it does after a crash.
  if (moved.isErr()) await removeLeftovers(location, migration.sourcePath);
  return moved;
}

async function copyAndSwitch({
  migration,
  location,
  isCancellationRequested,
  onProgress,
}: MoveOptions): Promise<Cancellable<undefined>> {
  const { sourcePath, targetPath } = migration;
  // The disk may have gone since, and the command line can come from anywhere.
  const paths = await validateMigrationPaths({
    ...migration,
    protectedPaths: [location.userDataMigrationSystemDir],
  });
  if (paths.isErr()) return paths;
  const manifest = await buildDirectoryManifest(sourcePath, isCancellationRequested);
  if (manifest.isErr()) return manifest;
  if (manifest.value.status === 'cancelled') return cancelled;
  const entries = manifest.value.value;
  const { totalBytes } = summarizeManifest(entries);
  const room = await refuseLackOfRoom(dirname(targetPath), totalBytes);
  if (room.isErr()) return room;

  const stagingPath = resolveUserDataMigrationStagingPath(migration);
  const remembered = await rememberLeftovers(location, [stagingPath]);
  if (remembered.isErr()) return remembered;
  const made = await makeDirectory(stagingPath, false, 0o700);
  if (made.isErr()) return fileSystemFailure('Failed to create the copy.', made.value);

  let processedBytes = 0;
  const copied = await copyManifestToDirectory({
    sourcePath,
    targetPath: stagingPath,
    entries,
    isCancellationRequested,
    onBytesCopied(bytes) {
      processedBytes += bytes;
      onProgress({ step: 'copying', processedBytes, totalBytes });
    },
  });
  if (copied.isErr()) return copied;
  if (copied.value.status === 'cancelled') return cancelled;
  const verified = await verifyDirectoryContents({
    rootPath: stagingPath,
    expected: copied.value.value,
    isCancellationRequested,
    onVerifyProgress: (progress) => onProgress({ step: 'verifying', ...progress }),
  });
  if (verified.isErr() || verified.value.status === 'cancelled') return verified;

  const unchanged = await refuseChangedSource(sourcePath, entries);
  if (unchanged.isErr()) return unchanged;
  const switched = await switchRoot({ sourcePath, stagingPath, targetPath, location });
  return switched.isErr() ? switched : completed(undefined);
}

async function refuseLackOfRoom(
  directory: string,
  neededBytes: number,
): Promise<EitherResult<undefined>> {
  const available = await getAvailableBytes(directory);
  if (available.isErr()) {
    return fileSystemFailure('Failed to query available space for the copy.', available.value);
  }
  if (available.value >= neededBytes) return ok();
  return err({
    code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_INSUFFICIENT_SPACE,
    reason: `The copy needs ${neededBytes} bytes, ${available.value} are available.`,
  });
}

/** A file that was written after it had been copied would lose what was written. */
async function refuseChangedSource(
  sourcePath: string,
  entries: readonly ManifestEntry[],
): Promise<EitherResult<undefined>> {
  const present = await buildDirectoryManifest(sourcePath, async () => false);
  if (present.isErr()) return present;
  if (isDeepStrictEqual(present.value, { status: 'completed', value: entries })) return ok();
  return err({
    code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_CONTENT_MISMATCH,
    reason: 'The user data changed while it was being copied.',
  });
}

async function switchRoot({
  sourcePath,
  stagingPath,
  targetPath,
  location,
}: {
  sourcePath: string;
  stagingPath: string;
  targetPath: string;
  location: UserDataLocationStore;
}): Promise<EitherResult<undefined>> {
  // Fails where somebody has put files meanwhile.
  const renamed = await renamePath(stagingPath, targetPath);
  if (renamed.isErr()) {
    return fileSystemFailure('Failed to put the copy in its place.', renamed.value);
  }
  const synced = await syncDirectory(dirname(targetPath));
  const remembered = synced.isErr()
    ? fileSystemFailure('Failed to save the place of the copy.', synced.value)
    : await rememberLeftovers(location, [sourcePath, targetPath]);
  if (remembered.isErr()) {
    await renamePath(targetPath, stagingPath);
    return remembered;
  }
  const written = await location.writeActivePath(targetPath);
  if (written.isOk()) return ok();
  // The error may have come after the new path had been written.
  const activePath = await location.readActivePathOrDefault();
  return activePath.isOk() && activePath.value === targetPath ? ok() : written;
}
