import { type EitherResult, serializeResult } from 'corvane-err-utils';
import { readWithRetries } from 'corvane-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { PrintedText, PrintMailContract, PrintMailRequest } from '#common/bridge/printMail.ts';
import type { PrintMailPageParams } from '#common/pageParams/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { getAccountInstance } from '../service/accountInstance/index.ts';
import { readDisplaySettings, resolvePreviewEmlDisplayConfig } from '../service/handOff/index.ts';
import { createAccountCaptureProtection } from '../window/accountCaptureProtection.ts';
import { createPrintMail } from '../window/printMail.ts';
import type { Services } from './services.ts';

const logger = getLogger('main.window');

/**
 * Opens print windows, closes the windows of an account's prints and web pages with it, and protects
 * windows from screen capture.
 */
export function setUpAccountWindows(services: Services): void {
  const { accounts, bridge, createWindow, getPageParams, mainWindow, events, t } = services;
  const printMail = createPrintMail({ createWindow, t });
  const protectAccount = createAccountCaptureProtection((enabled) => {
    void mainWindow.opened.then((window) => window.setContentProtection(enabled));
    printMail.setCaptureProtection(enabled);
  });

  async function openPrintWindow(
    { accountId, mailId, charset, userSetting, watermark }: PrintMailRequest,
    openedText: PrintedText | undefined,
  ): Promise<EitherResult<undefined>> {
    const account = await getAccountInstance(accounts, accountId);
    if (account.isErr()) return account;
    const startupData = account.value.getRuntimeStartupData();
    const userProfile = { ...startupData.userProfile, ...userSetting };
    const { timeZone } = resolvePreviewEmlDisplayConfig({
      ...readDisplaySettings({ ...startupData, userProfile }),
      serviceVersion: account.value.serverInfo.serviceVersion,
      now: Date.now(),
    });
    const params = { accountId, mailId, charset, userSetting, watermark, timeZone };
    return printMail.open<PrintMailPageParams>({ ...getPageParams(), ...params }, openedText);
  }

  bridge.registerFragment(
    new BridgeFragment<PrintMailContract>('printMail', {
      getOpenedText: ({ sender }) => printMail.getOpenedText(sender.id),
      async open(_event, request, openedText) {
        const opened = await openPrintWindow(request, openedText);
        if (opened.isErr()) logger.error(`print failed: ${opened.value.reason}`);
        return serializeResult(opened);
      },
    }),
  );

  events.on('accountStarted', async ({ accountId, lifecycleSignal, requestClient }) => {
    lifecycleSignal.addEventListener('abort', () => {
      void printMail.closeForAccount(accountId);
      void services.closeLinks(accountId);
    });
    const protect = () => protectAccount(lifecycleSignal, requestClient);
    const checked = await readWithRetries(protect, { signal: lifecycleSignal });
    if (checked.isErr()) {
      logger.warn(`capture protection of ${accountId} is unknown: ${checked.value.code}`);
    }
  });
}
