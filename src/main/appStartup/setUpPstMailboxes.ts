import { basename } from 'node:path';
import { ok } from 'corvane-err-utils';
import type { HostWindow } from '../host/index.ts';
import { setupPstDataSource } from '../service/pstMailbox/index.ts';
import {
  createPstRequestClient,
  createPstRequestClientFragment,
} from '../service/requestClient/index.ts';
import { fileDialogFailure } from '../utils/fileDialogFailure.ts';
import { getFileSize } from '../utils/fileOperations/index.ts';
import type { QuitGuard } from '../window/createQuitGuard.ts';
import type { Services } from './services.ts';

type PstServices = Pick<
  Services,
  'bridge' | 'events' | 'host' | 'pstDataSource' | 'stores' | 't'
> & {
  appStatus: Pick<Services['appStatus'], 'homepageLoaded'>;
  mainWindow: { getHostWindow(): HostWindow | undefined };
  quitGuard: Pick<QuitGuard, 'trackWork'>;
};

/** Lets pages import PST files, and manage and read the resulting mailboxes. */
export function setUpPstMailboxes(services: PstServices): void {
  const { host, bridge, events, stores, pstDataSource, mainWindow, quitGuard, t } = services;
  const { homepageLoaded } = services.appStatus;

  async function selectFile() {
    try {
      const [path] = await host.dialogs.showOpenDialog({
        parent: mainWindow.getHostWindow(),
        title: t('desktop.pst.selectFile'),
        filters: [{ name: t('desktop.pst.fileType'), extensions: ['pst', 'PST'] }],
      });
      if (!path) return ok(undefined);
      return (await getFileSize(path)).applyOnOk((size) => ({ path, size, name: basename(path) }));
    } catch (cause) {
      return fileDialogFailure(cause, t);
    }
  }

  const mailboxes = setupPstDataSource({
    stores,
    pstDataSource,
    selectFile,
    homepageLoaded,
    trackImport: quitGuard.trackWork,
  });
  bridge.registerFragment(mailboxes.pstDataSourceBridge);
  bridge.registerFragment(createPstRequestClientFragment(createPstRequestClient(pstDataSource)));
  events.once('started', mailboxes.recover);
  host.app.onQuit(mailboxes.dispose);
}
