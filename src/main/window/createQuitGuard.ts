import { setTimeout as wait } from 'node:timers/promises';
import { debounceAsyncCall } from 'corvane-utils';
import type { TFunction } from 'i18next';
import type { DesktopHost } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { getAppName } from '../utils/translation.ts';
import type { MainWindow } from './mainWindow.ts';

const logger = getLogger('main.window');

/** Decides what closing the main window does, and keeps quitting from losing unfinished work. */
export interface QuitGuard {
  /** Asks the user if drafts are unsaved or work is running; false when they would rather stay. */
  confirmQuit(): Promise<boolean>;
  requestQuit(): Promise<void>;
  /** While a tray icon leads back to it, closing the main window only hides it. */
  setTrayShown(isShown: boolean): void;
  setUnsavedDraftCount(count: number): void;
  /** Quitting asks first until this has settled, as it would have to be started again. */
  trackWork<T>(work: Promise<T>): Promise<T>;
  /** The same for work of the page, with what to say about it; empty if there is none. */
  setUnfinishedWork(text: string): void;
  /** Quitting gives the present page a moment from now on, even if it has no unsaved drafts. */
  awaitPage(): void;
  /** The page has backed up its unsaved drafts, and passed on what it still had to report. */
  setReadyToQuit(): void;
  /** Without drafts that the text about unfinished work describes. */
  hasUnsavedDrafts(): boolean;
  /** The page's own text about it; empty if there is none. */
  getUnfinishedWork(): string;
}

/** A page that hangs must not keep the desktop from logging out. */
const backupTimeoutMs = 5000;
/** Nobody waits for a report. */
const reportTimeoutMs = 300;

export function createQuitGuard({
  host,
  mainWindow,
  t,
  requestBackup,
}: {
  host: Pick<DesktopHost, 'app' | 'dialogs'>;
  mainWindow: MainWindow;
  t: TFunction;
  /** Has the page finish what can't wait and then call `setReadyToQuit`. */
  requestBackup: () => void;
}): QuitGuard {
  let isTrayShown = false;
  let isHiddenInTray = false;
  let unsavedDraftCount = 0;
  let runningWorkCount = 0;
  let unfinishedWork = '';
  let awaitsPage = false;
  let isGuardingClose = false;
  const readyToQuit = Promise.withResolvers<void>();

  const confirmQuit = debounceAsyncCall({
    async asyncFn() {
      const losses = [
        unsavedDraftCount > 0 && t('desktop.quit.unsavedDrafts'),
        runningWorkCount > 0 && t('desktop.quit.runningWork'),
        unfinishedWork,
      ].filter((loss) => loss !== false && loss !== '');
      if (losses.length === 0) return true;
      await mainWindow.show();
      const button = await host.dialogs.showMessageBox({
        parent: mainWindow.getHostWindow(),
        type: 'warning',
        title: getAppName(t),
        message: losses.join('\n\n'),
        buttons: [
          t('desktop.quit.anyway'),
          t(unsavedDraftCount > 0 ? 'desktop.quit.keepEditing' : 'misctext.cancel'),
        ],
        defaultId: 1,
        cancelId: 1,
      });
      return button === 0;
    },
  });

  async function requestQuit(): Promise<void> {
    const isConfirmed = await confirmQuit().catch((error) => {
      // Without a program that shows message boxes, the application could never be closed. Mails
      // in progress are restored at the next start.
      logger.warn('quitting without asking about unfinished work', error);
      return true;
    });
    if (!isConfirmed) return;
    mainWindow.willQuit = true;
    await host.app.quit();
  }

  /** Only once it is needed: a page that guards its window can't be replaced as quickly. */
  function guardClose(): void {
    if (isGuardingClose) return;
    isGuardingClose = true;
    const window = mainWindow.getHostWindow();
    window.on('close', () => {
      // A desktop that logs out may end the browser as well, before the drafts are backed up.
      if (host.app.isQuitting) return false;
      if (mainWindow.willQuit) return true;
      const isUnfinished = unsavedDraftCount > 0 || runningWorkCount > 0 || unfinishedWork !== '';
      if (!isTrayShown && !isUnfinished && !awaitsPage) return true;
      isHiddenInTray = isTrayShown;
      void (isTrayShown ? window.hide() : requestQuit());
      return false;
    });
  }

  host.app.beforeQuit(async () => {
    // A mail that is being sent counts as unfinished work.
    const needsBackup = unsavedDraftCount > 0 || unfinishedWork !== '';
    if (!needsBackup && !awaitsPage) return;
    requestBackup();
    const timeoutMs = needsBackup ? backupTimeoutMs : reportTimeoutMs;
    await Promise.race([readyToQuit.promise, wait(timeoutMs, undefined, { ref: false })]);
  });

  void mainWindow.opened.then((window) => {
    // The other windows are its companions: without it there is no way back to the mail.
    window.on('closed', () => {
      unsavedDraftCount = 0;
      unfinishedWork = '';
      readyToQuit.resolve();
      void host.app.quit();
    });
    window.on('pageChanged', () => {
      unsavedDraftCount = 0;
      unfinishedWork = '';
      awaitsPage = false;
    });
  });

  return {
    hasUnsavedDrafts: () => unsavedDraftCount > 0,
    getUnfinishedWork: () => unfinishedWork,
    confirmQuit,
    requestQuit,
    setTrayShown(isShown) {
      isTrayShown = isShown;
      if (isShown) guardClose();
      else if (isHiddenInTray && !mainWindow.getHostWindow().isVisible()) void mainWindow.show();
    },
    setUnsavedDraftCount(count) {
      unsavedDraftCount = count;
      if (count > 0) guardClose();
    },
    trackWork(work) {
      runningWorkCount += 1;
      guardClose();
      return work.finally(() => {
        runningWorkCount -= 1;
      });
    },
    setUnfinishedWork(text) {
      unfinishedWork = text;
      if (text) guardClose();
    },
    awaitPage() {
      awaitsPage = true;
      guardClose();
    },
    setReadyToQuit: readyToQuit.resolve,
  };
}
