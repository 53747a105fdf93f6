import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { BasicError } from 'corvane-err-utils';
import { type HostOptions, holdDataFolder, startHost } from '../../../host/index.ts';
import { getLogger, startLogging } from '../../../monitor/logger.ts';
import { createAppLanguage } from '../../../preference/appLanguage.ts';
import { createPreferenceFile } from '../../../preference/preferenceFile.ts';
import type { UserDataLocationStore } from '../userDataLocation.ts';
import { openMigrationWindow } from './migrationWindow.ts';
import { type MoveOptions, moveUserData } from './moveUserData.ts';
import type { PreparedUserDataMigration } from './prepareUserDataMigration.ts';
import { removeUserDataMigrationArguments } from './relaunchArguments.ts';

const logger = getLogger('main.service.userData');

/**
 * Moves the data in place of the application, whose databases and browser must not be open
 * meanwhile. Ends the process; after the move, or without it, the application starts again.
 */
export async function runUserDataMigration({
  migration,
  location,
  hostOptions,
  devServerOrigin,
}: {
  migration: PreparedUserDataMigration;
  location: UserDataLocationStore;
  hostOptions: HostOptions;
  devServerOrigin?: string | undefined;
}): Promise<void> {
  const { sourcePath } = migration;
  const start = { arguments: [], workingDirectory: process.cwd() };
  const claim = await holdDataFolder(sourcePath, start);
  // Somebody was faster and works with the data again.
  if (!claim) process.exit(0);

  // The window needs a browser, and the browser a folder that is not about to move.
  const userDataPath = join(location.userDataMigrationSystemDir, 'migration-window');
  process.on('exit', () => rmSync(userDataPath, { recursive: true, force: true }));
  const host = await startHost({ ...hostOptions, userDataPath });
  const cancellation = new AbortController();
  const left = Promise.withResolvers<void>();
  const { window, showState } = await openMigrationWindow({
    host,
    resources: { applicationPath: hostOptions.applicationPath, devServerOrigin },
    appLanguage: await createAppLanguage(
      createPreferenceFile(join(sourcePath, 'preference.json')),
      host.app.preferredSystemLanguages,
    ),
    onLeave() {
      cancellation.abort();
      left.resolve();
    },
  });
  claim.onLaterStart(() => void window.show());
  cancellation.signal.addEventListener('abort', () => showState({ step: 'leaving' }));

  const moving = moveAndLog({
    migration,
    location,
    isCancellationRequested: async () => cancellation.signal.aborted,
    onProgress(progress) {
      if (!cancellation.signal.aborted) showState(progress);
    },
  });
  let isQuitting = false;
  host.app.onQuit(async () => {
    isQuitting = true;
    cancellation.abort();
    await moving;
  });
  const failure = await moving;
  if (failure) {
    showState({ step: 'failed', code: failure.code });
    await left.promise;
  }
  if (!isQuitting) host.app.relaunch(removeUserDataMigrationArguments(host.app.arguments));
  await host.app.quit();
}

/** Returns what has gone wrong. */
async function moveAndLog(options: MoveOptions): Promise<BasicError | undefined> {
  const { sourcePath, targetPath } = options.migration;
  const moved = await moveUserData(options);
  const isMoved = moved.isOk() && moved.value.status === 'completed';
  // The log belongs to the data, which had to keep still until now.
  startLogging(join(isMoved ? targetPath : sourcePath, 'logs'));
  if (moved.isOk()) {
    logger.info(`moving the user data to ${targetPath}: ${moved.value.status}`);
    return undefined;
  }
  logger.error(`moving the user data to ${targetPath} failed`, moved.value);
  return moved.value;
}
