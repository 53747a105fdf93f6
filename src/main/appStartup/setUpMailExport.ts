/*
 * Sets up the export of mail with two databases in the user's root directory, one for the history
 * and one for progress, and offers it to pages through a fragment. Running exports are reported to
 * the quit guard, and the page hears of stops and ended pauses once the home page has loaded.
 * Interrupted exports are cleaned up, and the tasks are disposed of on quit.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { customConfiguration } from '#common/customConfig/index.ts';
import type { HostWindow } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import {
  createExecuteTask,
  createMailExportFragment,
  createStartWithSource,
  removeUnfinishedOutput,
  setupDesktopMailExportTasks,
} from '../service/mailExport/index.ts';
import { removeDatabase } from '../service/storage/database/databaseFiles.ts';
import type { QuitGuard } from '../window/createQuitGuard.ts';
import type { Services } from './services.ts';

const logger = getLogger('main.service.mailExport');

type MailExportServices = Pick<
  Services,
  'accounts' | 'bridge' | 'events' | 'host' | 'stores' | 't'
> & {
  appStatus: Pick<Services['appStatus'], 'homepageLoaded'>;
  mainWindow: { getHostWindow(): HostWindow | undefined };
  quitGuard: Pick<QuitGuard, 'trackWork'>;
};

/** Lets pages export mail to PST files. */
export function setUpMailExport(services: MailExportServices): void {
  // With the feature disabled, no fragment, database path or quit handler is set up.
  if (customConfiguration.features.disableMailExport) return;
  const { accounts, appStatus, bridge, events, host, mainWindow, quitGuard, stores, t } = services;
  const historyDatabasePath = join(stores.userRootPath, 'mail-export-history.db');
  const progressDatabasePath = join(stores.userRootPath, 'mail-export-progress.db');
  const executeTask = createExecuteTask(progressDatabasePath);
  const tasks = setupDesktopMailExportTasks({
    historyDatabasePath,
    startWithSource: createStartWithSource(accounts, async (email) => {
      // True if the lookup succeeds and finds either no account or one that is only retained. A
      // failed lookup gives false, so an error is not mistaken for a missing account.
      const found = await stores.accountRepository.findByEmail(email);
      return found.isOk() && (!found.value || found.value.retainedOnly);
    }),
    // Each run is wrapped in trackWork, which lets the quit guard know about an export in
    // progress.
    executeTask: (run) => quitGuard.trackWork(executeTask(run)),
    async cleanUpInterruptedTask(task) {
      // Both removals start together, and each result is checked by itself, so an error result
      // from one doesn't keep the other from being carried out or logged.
      const removals = [removeUnfinishedOutput(task), removeDatabase(progressDatabasePath)];
      for (const removed of await Promise.all(removals)) {
        if (removed.isErr()) logger.warn('an interrupted export left a file', removed.value);
      }
    },
    // The fragment is declared further down, because it needs the tasks. A then callback runs
    // after the current code at the earliest, so the constant is set by the time it is read.
    onStopped: (task) => void appStatus.homepageLoaded().then(() => fragment.send('stopped', task)),
    onPauseEnded: () => void appStatus.homepageLoaded().then(() => fragment.send('pauseEnded')),
  });
  const fragment = createMailExportFragment({
    tasks,
    // Parent and title follow the spread, so they replace whatever the options hold under those
    // names.
    showOpenDialog: (options) =>
      host.dialogs.showOpenDialog({
        ...options,
        parent: mainWindow.getHostWindow(),
        title: t('desktop.mailExport.selectDirectory'),
      }),
    t,
  });
  bridge.registerFragment(fragment);
  // Loading the history frees the gigabytes of an export that was killed.
  events.once('started', () => existsSync(historyDatabasePath) && tasks.getExportTasks());
  // The method is passed without its object, so dispose must not depend on this.
  host.app.onQuit(tasks.dispose);
}
