import type { TFunction } from 'i18next';
import type { DesktopHost, HostWindow } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { backUpAccountDatabase } from '../service/storage/index.ts';

const logger = getLogger('main.index');

/** Lets the user choose what to do about an account list that can't be read; ends the process. */
export async function promptAccountListReadError({
  host: { app, dialogs },
  parent,
  userRootPath,
  code,
  t,
  title,
}: {
  host: Pick<DesktopHost, 'app' | 'dialogs'>;
  parent: HostWindow;
  userRootPath: string;
  code: string;
  t: TFunction;
  title: string;
}): Promise<never> {
  const box = { parent, type: 'error', title } as const;
  const response = await dialogs.showMessageBox({
    ...box,
    message: t('desktop.db.error.prompt') + t('misctext.errorCode.suffix', { code }),
    buttons: [t('desktop.db.error.prompt.clearAndRelaunch'), t('desktop.db.error.prompt.quit')],
    // It comes by itself, while the user may be typing elsewhere.
    defaultId: 1,
    cancelId: 1,
  });
  if (response !== 0) return app.exit(0);

  const backedUp = await backUpAccountDatabase(userRootPath);
  if (backedUp.isErr()) {
    const { code, reason } = backedUp.value;
    logger.error(`backup account.db failed. code: ${code}, reason: ${reason}`);
    await dialogs.showMessageBox({
      ...box,
      message: t('desktop.dataDirectory.operationError', { code }),
      buttons: [t('misctext.ok')],
    });
    return app.exit(1);
  }
  // What this start was to open is still to be opened.
  app.relaunch(app.arguments);
  return app.exit(0);
}
