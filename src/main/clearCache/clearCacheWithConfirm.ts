import type { TFunction } from 'i18next';
import type { DesktopHost, HostWindow } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { getAppName } from '../utils/translation.ts';

const logger = getLogger('main.clearCache');

/**
 * Asks the user whether to delete what the application can load again. If so, it runs all steps of
 * the list at once, and starts the application again when the last has ended, whatever its outcome.
 */
export async function clearCacheWithConfirm({
  host: { app, dialogs },
  parent,
  cacheCleanup,
  confirmQuit,
  t,
}: {
  host: {
    app: Pick<DesktopHost['app'], 'relaunch' | 'exit'>;
    dialogs: Pick<DesktopHost['dialogs'], 'showMessageBox'>;
  };
  parent: HostWindow;
  cacheCleanup: readonly (() => Promise<unknown>)[];
  /** Asks about unfinished work, but only those who want to clear the cache. */
  confirmQuit: () => Promise<boolean>;
  t: TFunction;
}): Promise<void> {
  try {
    const response = await dialogs.showMessageBox({
      parent,
      type: 'info',
      title: getAppName(t),
      message: t('desktop.msgBox.clearCacheMsg'),
      buttons: [t('desktop.msgBox.apply'), t('desktop.msgBox.cancel')],
      defaultId: 0,
      cancelId: 1,
    });
    if (response !== 0 || !(await confirmQuit())) return;
  } catch (error) {
    logger.warn('[clearCache] the question was not answered', error);
    return;
  }
  await Promise.allSettled(cacheCleanup.map(async (step) => step()));
  app.relaunch();
  app.exit(0);
}
