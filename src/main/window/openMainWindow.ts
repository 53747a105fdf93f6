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
export async function openMainWindow({
  mainWindow,
  host: { app, dialogs },
  t,
}: {
  mainWindow: Pick<MainWindow, 'init'>;
  host: {
    app: Pick<DesktopHost['app'], 'arguments' | 'isQuitting' | 'relaunch' | 'exit'>;
    dialogs: Pick<DesktopHost['dialogs'], 'showMessageBox'>;
  };
  t: TFunction;
}): Promise<void> {
  let isOpen = false;
  const opening = mainWindow.init().then(() => {
    isOpen = true;
  });
  const timeout = Promise.withResolvers<never>();
  const timer = setTimeout(() => timeout.reject(new Error('timed out')), openTimeoutMs);
  try {
    return await Promise.race([opening, timeout.promise]);
  } catch (cause) {
    await new Promise((resolve) => setTimeout(resolve, quitDelayMs));
    if (isOpen || app.isQuitting) return;
    logger.error('opening the main window failed', cause);
  } finally {
    clearTimeout(timer);
  }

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
  if (button === 0) app.relaunch(app.arguments);
  app.exit(1);
}
