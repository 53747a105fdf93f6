import type { TFunction } from 'i18next';
import type { DesktopHost } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { getAppName } from '../utils/translation.ts';
import type { MainWindow } from './mainWindow.ts';

const logger = getLogger('main.window');

const openTimeoutMs = 60_000;
/** After a crash of the browser, the application quits by itself within this time. */
const quitDelayMs = 1000;

/**
 * Opens the main window, or tells the user that it can't be opened. Without a window nobody could
 * end the application, and every later start would only hand over to it.
 */
export function openMainWindow({
  mainWindow,
  host: { app, dialogs },
  t,
}: {
  mainWindow: Pick<MainWindow, 'init'>;
  host: {
    app: Pick<DesktopHost['app'], 'isQuitting' | 'relaunch' | 'exit'>;
    dialogs: Pick<DesktopHost['dialogs'], 'showMessageBox'>;
  };
  t: TFunction;
}): void {
  let isOpen = false;

  async function handleFailure(reason: string, cause?: unknown): Promise<void> {
    if (app.isQuitting) return;
    logger.error(reason, cause);
    const box = {
      type: 'error',
      title: getAppName(t),
      message: t('desktop.startup.noWindow'),
      buttons: [t('desktop.startup.tryAgain'), t('desktop.menu.quit')],
    } as const;
    const button = await dialogs.showMessageBox(box).catch((error) => {
      logger.error('the user could not be told', error);
    });
    // The browser may only have been slow.
    if (isOpen || app.isQuitting) return;
    if (button === 0) app.relaunch();
    app.exit(1);
  }

  const timer = setTimeout(
    () => void handleFailure('the main window has not opened in time'),
    openTimeoutMs,
  );
  mainWindow
    .init()
    .then(
      () => {
        isOpen = true;
      },
      (cause) => {
        const reason = 'opening the main window failed';
        setTimeout(() => void handleFailure(reason, cause), quitDelayMs);
      },
    )
    .finally(() => clearTimeout(timer));
}
