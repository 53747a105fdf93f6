/*
 * Registers the bridge fragment through which pages query free space, choose a new parent
 * directory and start moving the user data. Selection and space queries report failures as results
 * with one shared code, and the migration asks the quit guard before it goes ahead. Separately,
 * once the application has started, it removes what an earlier move left behind.
 */
import { randomUUID } from 'node:crypto';
import { dirname, sep } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getLogger } from '../monitor/logger.ts';
import { getUserRootDataPath } from '../service/userData/index.ts';
import {
  createDataDirectoryFragment,
  removeLeftovers,
  startUserDataMigration,
} from '../service/userData/migration/index.ts';
import { fileDialogFailure } from '../utils/fileDialogFailure.ts';
import { getAvailableBytes } from '../utils/fileOperations/index.ts';
import type { Services } from './services.ts';

const logger = getLogger('main.service.userData');
/**
 * The failures built here share this code, so the reason text is what tells them apart.
 */
const failureCode = GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_FILE_SYSTEM_OPERATION_FAILED;

/** Lets pages move the data directory, and removes what an earlier move has left behind. */
export function setUpDataDirectory({
  host: { app, dialogs },
  bridge,
  events,
  mainWindow,
  quitGuard,
  userDataLocation: location,
  t,
}: Services): void {
  // The fragment and the migration get the same list, so both work with the same protected paths.
  const protectedPaths = [location.userDataMigrationSystemDir];
  bridge.registerFragment(
    createDataDirectoryFragment({
      getSourcePath: getUserRootDataPath,
      protectedPaths,
      createCandidateId: randomUUID,
      // A successful result passes through unchanged. A failure is wrapped, with the original
      // error kept as the cause.
      async getAvailableBytes(directoryPath) {
        const available = await getAvailableBytes(directoryPath);
        if (available.isOk()) return available;
        return fail(
          'Failed to query available space for the selected data directory.',
          available.value,
        );
      },
      async selectTargetParentPath() {
        const label = t('desktop.dataDirectory.changeLocation');
        try {
          // Only the first path is used. An empty list leaves chosen undefined, which is still
          // returned as ok and not as an error, so callers must expect a missing path.
          const [chosen] = await dialogs.showOpenDialog({
            parent: mainWindow.getHostWindow(),
            title: label,
            buttonLabel: label,
            // Without the separator, the chooser would open the directory above and mark this one.
            defaultPath: dirname(getUserRootDataPath()) + sep,
            directory: true,
          });
          return ok(chosen);
        } catch (cause) {
          // Code and reason come after the spread and replace those of the dialog failure. Its
          // other fields are kept.
          const reason = 'Failed to open the target data directory selector.';
          return err({ ...fileDialogFailure(cause, t).value, code: failureCode, reason });
        }
      },
      // Fields of location come after those of paths, so they win where both have the same name.
      startMigration: (paths) =>
        startUserDataMigration({
          ...paths,
          ...location,
          protectedPaths,
          // The user has agreed to the move itself in the page that requests it.
          confirmStart: quitGuard.confirmQuit,
          relaunch: (args) => app.relaunch(args),
          exit: (code) => app.exit(code),
          currentArguments: app.arguments,
        }),
    }),
  );

  // Only once the application is known to run on the present directory.
  events.once('started', async () => {
    // A failed removal is only logged, and the application runs on.
    const removed = await removeLeftovers(location, getUserRootDataPath());
    if (removed.isErr()) logger.error('clearing up after a move failed', removed.value);
  });
}

function fail(reason: string, cause: unknown): EitherResult<never> {
  // With never as its value type, this result fits functions whatever they return on success.
  return err({ code: failureCode, reason, cause });
}
