import type { TFunction } from 'i18next';
import type { DesktopHost } from '../host/index.ts';
import { openInBrowser } from '../jsapi/shellFragment.ts';
import { getLogger } from '../monitor/logger.ts';
import type { AccountInstance } from '../service/accountInstance/index.ts';
import { createAccountCaptureProtection } from '../window/accountCaptureProtection.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';
import type { MainWindow } from '../window/mainWindow.ts';
import { createPrintMail } from '../window/printMail.ts';

const logger = getLogger('main.window');

/** Gives what the windows do about each account that has started: who may capture them, and when they close. */
export function setUpAccountWindows({
  host,
  createWindow,
  mainWindow,
  t,
}: {
  host: DesktopHost;
  createWindow: SecureWindowFactory;
  mainWindow: MainWindow;
  t: TFunction;
}): (account: AccountInstance) => void {
  const openLink = (url: string) => void openInBrowser(host, url);
  const printMail = createPrintMail({ createWindow, openLink, t });
  const protectAccount = createAccountCaptureProtection((enabled) => {
    void mainWindow.getHostWindow().setContentProtection(enabled);
    printMail.setCaptureProtection(enabled);
  });

  return async ({ accountId, lifecycleSignal, requestClient }) => {
    lifecycleSignal.addEventListener('abort', () => void printMail.closeForAccount(accountId));
    const checked = await protectAccount(lifecycleSignal, requestClient);
    if (checked.isErr()) {
      logger.warn(`capture protection of ${accountId} is unknown: ${checked.value.code}`);
    }
  };
}
