import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { normalizeUnknownError } from 'corvane-httpclient';
import type { TFunction } from 'i18next';
import type { PrintedText } from '#common/bridge/printMail.ts';
import type { HostWindow } from '../host/index.ts';
import type { SecureWindowFactory } from './createSecureWindow.ts';
import { getPageUrl, setAppViewParams } from './pageUrl.ts';

/** The windows that show a mail as it is printed. */
export interface PrintMail {
  /** Shows what the parameters name in a new window of that account. */
  open<Params extends { accountId: string }>(
    params: Params,
    openedText?: PrintedText,
  ): Promise<EitherResult<undefined>>;
  /** The text that a window was opened with. It is kept in memory, as URLs end up on the disk. */
  getOpenedText(windowId: number): PrintedText | undefined;
  closeForAccount(accountId: string): Promise<void>;
  /** Keeps the open and all later windows out of screen captures, or only lets later ones in again. */
  setCaptureProtection(enabled: boolean): void;
}

export function createPrintMail({
  createWindow,
  t,
}: {
  createWindow: SecureWindowFactory;
  t: TFunction;
}): PrintMail {
  const owners = new Map<HostWindow, string>();
  const openedTexts = new Map<number, PrintedText>();
  /** How often the windows of each account were closed. */
  const closings = new Map<string, number>();
  let captureProtected = false;

  /** Resolves once the window is on screen, or closed. */
  async function show(window: HostWindow, params: { accountId: string }): Promise<void> {
    owners.set(window, params.accountId);
    const shown = new Promise<void>((resolve, reject) => {
      window.on('readyToShow', () => window.show().then(resolve, reject));
      window.on('closed', () => {
        owners.delete(window);
        openedTexts.delete(window.id);
        resolve();
      });
    });
    if (captureProtected) await window.setContentProtection(true);
    const url = setAppViewParams({ url: getPageUrl('printMailPage'), params }).href;
    await Promise.all([window.loadUrl(url), shown]);
  }

  return {
    getOpenedText: (windowId) => openedTexts.get(windowId),

    async open(params, openedText) {
      let window: HostWindow | undefined;
      const { accountId } = params;
      const earlierClosings = closings.get(accountId);
      try {
        window = await createWindow(
          {
            width: 1440,
            height: 900,
            title: t('misctext.mail.print'),
            backgroundColor: '#fff',
            fullscreenable: false,
            minimizable: false,
          },
          { bridge: true },
        );
        // The account has ended while the browser created the window.
        if (closings.get(accountId) !== earlierClosings) {
          await window.destroy();
          return ok();
        }
        if (openedText) openedTexts.set(window.id, openedText);
        await show(window, params);
        return ok();
      } catch (cause) {
        // Whoever closes the window while it loads needs no message.
        if (window?.isDestroyed) return ok();
        await window?.destroy();
        const { message: reason } = normalizeUnknownError(cause);
        return err({ code: GlobalErrCode.ELECTRON_BROWSERWINDOW_PAGE_LOAD_FAILED, reason, cause });
      }
    },

    async closeForAccount(accountId) {
      closings.set(accountId, (closings.get(accountId) ?? 0) + 1);
      const windows = [...owners].filter(([, owner]) => owner === accountId);
      await Promise.all(windows.map(([window]) => window.destroy()));
    },

    setCaptureProtection(enabled) {
      captureProtected = enabled;
      if (!enabled) return;
      for (const window of owners.keys()) void window.setContentProtection(true);
    },
  };
}
