import { getLogger } from '../monitor/logger.ts';
import { createAccountCaptureProtection } from '../window/accountCaptureProtection.ts';
import { createPrintMail } from '../window/printMail.ts';
import type { Services } from './services.ts';

const logger = getLogger('main.window');

/** Keeps the windows of restricted accounts out of screen captures, and closes them with the account. */
export function setUpAccountWindows({ createWindow, mainWindow, events, t }: Services): void {
  const printMail = createPrintMail({ createWindow, t });
  const protectAccount = createAccountCaptureProtection((enabled) => {
    void mainWindow.getHostWindow().setContentProtection(enabled);
    printMail.setCaptureProtection(enabled);
  });

  events.on('accountStarted', async ({ accountId, lifecycleSignal, requestClient }) => {
    lifecycleSignal.addEventListener('abort', () => void printMail.closeForAccount(accountId));
    const checked = await protectAccount(lifecycleSignal, requestClient);
    if (checked.isErr()) {
      logger.warn(`capture protection of ${accountId} is unknown: ${checked.value.code}`);
    }
  });
}
