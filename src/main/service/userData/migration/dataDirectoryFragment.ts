/*
 * Offers a page the steps of a move: pick a place, see its size and duration, confirm.
 * selectTarget checks the picked place and keeps it as a candidate under a new id;
 * confirmMigration takes that id and starts the move with the path kept here. Both share the
 * candidates map, so a confirmation works just for a place that has passed the checks of
 * selectTarget. The page receives serialized results, failures included.
 */
import { dirname, join, normalize } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok, serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type {
  DataDirectoryCandidate,
  DataDirectoryContract,
} from '#common/bridge/dataDirectory.ts';
import { scanUserDataDirectorySummary } from './directorySummary.ts';
import { estimateDurationSeconds } from './estimateDuration.ts';
import { validateMigrationPaths } from './migrationPaths.ts';

/** The new root, inside the directory that the user picks. */
export const USER_DATA_TARGET_DIRECTORY_NAME = 'CorvaneData';

export interface DataDirectoryDependencies {
  getSourcePath: () => string;
  protectedPaths: readonly string[];
  createCandidateId: () => string;
  getAvailableBytes: (directoryPath: string) => Promise<EitherResult<number>>;
  /** Absent when the user picks nothing. */
  selectTargetParentPath: () => Promise<EitherResult<string | undefined>>;
  startMigration: (paths: {
    sourcePath: string;
    targetPath: string;
  }) => Promise<EitherResult<{ status: 'cancelled' | 'relaunching' }>>;
}

/** Lets pages show where the data is, and move it. */
export function createDataDirectoryFragment(
  dependencies: DataDirectoryDependencies,
): BridgeFragment<DataDirectoryContract> {
  const { getSourcePath, protectedPaths, selectTargetParentPath, startMigration } = dependencies;
  // The page sends back an id and no path, so the path that is used is the one that was validated.
  // The entries live in memory as long as this fragment does.
  const candidates = new Map<string, DataDirectoryCandidate>();

  async function selectTarget(): Promise<EitherResult<DataDirectoryCandidate | undefined>> {
    const parent = await selectTargetParentPath();
    // Picking nothing is no error: it ends as a success without a candidate.
    if (parent.isErr() || parent.value === undefined) return parent.applyOnOk(() => undefined);
    const sourcePath = getSourcePath();
    const paths = await validateMigrationPaths({
      sourcePath,
      targetPath: join(parent.value, USER_DATA_TARGET_DIRECTORY_NAME),
      protectedPaths,
    });
    if (paths.isErr()) return paths;
    // From here on the resolved path counts, not the one joined above, which may lead through
    // links.
    const { targetPath } = paths.value;

    const summary = await scanUserDataDirectorySummary(sourcePath);
    if (summary.isErr()) return summary;
    // The target may not exist yet, so the space is measured at its parent.
    const available = await dependencies.getAvailableBytes(dirname(targetPath));
    if (available.isErr()) return available;
    const { totalBytes } = summary.value;
    // An exact fit passes: 500 bytes of data are refused with 499 available and accepted with 500.
    if (available.value < totalBytes) {
      return err({
        code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_INSUFFICIENT_SPACE,
        reason: `The data takes ${totalBytes} bytes, ${available.value} are available.`,
      });
    }
    // The estimate is rounded up and is at least a minute: 1 GiB at 20 MiB a second gives 52
    // seconds and is shown as 60, while 3 GiB give 154.
    const candidate = {
      candidateId: dependencies.createCandidateId(),
      targetPath,
      ...summary.value,
      availableBytes: available.value,
      estimatedDurationSeconds: estimateDurationSeconds(totalBytes),
    };
    candidates.set(candidate.candidateId, candidate);
    return ok(candidate);
  }

  async function confirmMigration(candidateId: string): ReturnType<typeof startMigration> {
    const candidate = candidates.get(candidateId);
    if (!candidate) {
      return err({
        code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_STATE_CONFLICT,
        reason: 'The data directory to move to is not known, or the move has begun.',
      });
    }
    // A second click must not start the application twice.
    candidates.delete(candidateId);
    const { targetPath } = candidate;
    const started = await startMigration({ sourcePath: getSourcePath(), targetPath });
    // A failed start puts the candidate back, so the same id can be confirmed again. A start that
    // ends as cancelled is a success here, and its id stays used up.
    if (started.isErr()) candidates.set(candidateId, candidate);
    return started;
  }

  return new BridgeFragment<DataDirectoryContract>('dataDirectory', {
    getInfo: () => serializeResult(ok({ rootPath: normalize(getSourcePath()) })),
    selectTarget: async () => serializeResult(await selectTarget()),
    confirmMigration: async (_event, candidateId) =>
      serializeResult(await confirmMigration(candidateId)),
  });
}
