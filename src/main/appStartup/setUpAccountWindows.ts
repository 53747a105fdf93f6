import type { TFunction } from 'i18next';
import { getLogger } from '../monitor/logger.ts';
import type { AccountInstance } from '../service/accountInstance/index.ts';
import { createAccountCaptureProtection } from '../window/accountCaptureProtection.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';
import type { MainWindow } from '../window/mainWindow.ts';
import { createPrintMail } from '../window/printMail.ts';

const logger = getLogger('main.window');

/** Gives what the windows do about each account that has started: who may capture them, and when they close. */
export function setUpAccountWindows({
  createWindow,
  mainWindow,
  t,
}: {
  createWindow: SecureWindowFactory;
  mainWindow: MainWindow;
  t: TFunction;
}): (account: AccountInstance) => void {
  const printMail = createPrintMail({ createWindow, t });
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
