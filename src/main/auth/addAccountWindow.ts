import { isSameEmail } from 'corvane-spec';
import type { TFunction } from 'i18next';
import type { LoginPageParams, PageParams } from '#common/pageParams/index.ts';
import type { HostWindow } from '../host/index.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';
import { loginWindowSize } from '../window/mainWindow.ts';
import { getPageUrl, setAppViewParams } from '../window/pageUrl.ts';
import type { AddAccountFlow } from './accountLogin.ts';

/** The window in which a user signs in beside the accounts that run already. */
export interface AddAccountWindow {
  open(flow: Exclude<AddAccountFlow, 'firstLogin'>, email?: string): Promise<void>;
  /** After a sign-in. A window that was opened for somebody else opens again. */
  close(signedInEmail: string): void;
  /** Why the user at a window signs in. */
  flowOf(windowId: number): AddAccountFlow;
}

export function createAddAccountWindow({
  createWindow,
  title,
  getPageParams,
  t,
}: {
  createWindow: SecureWindowFactory;
  title: string;
  getPageParams: () => PageParams;
  t: TFunction;
}): AddAccountWindow {
  let current: { window: HostWindow; flow: AddAccountFlow; email: string | undefined } | undefined;
  let lastOpening: Promise<void> = Promise.resolve();

  const open: AddAccountWindow['open'] = async (flow, email) => {
    if (current?.flow === flow && current.email === email) return current.window.focus();
    await current?.window.destroy();
    const window = await createWindow(
      { ...loginWindowSize, title, frame: false },
      { bridge: true },
    );
    const opened = { window, flow, email };
    current = opened;
    window.on('readyToShow', () => void window.show());
    window.on('closed', () => {
      if (current === opened) current = undefined;
    });
    const notice =
      flow === 'reverify' ? t('desktop.mail.account.restore_failed.content', { email }) : undefined;
    const params: LoginPageParams = { ...getPageParams(), email, notice };
    await window.center();
    await window.loadUrl(setAppViewParams({ url: getPageUrl('loginV2'), params }).href);
  };

  const openNext: AddAccountWindow['open'] = (flow, email) => {
    // One after another: whoever presses twice gets one window.
    lastOpening = lastOpening.catch(() => undefined).then(() => open(flow, email));
    return lastOpening;
  };

  return {
    open: openNext,
    async close(signedInEmail) {
      if (!current) return;
      const { window, flow, email = '' } = current;
      await window.destroy();
      const isSomebodyElse = !isSameEmail(email, signedInEmail);
      if (flow === 'reverify' && isSomebodyElse) await openNext(flow, email);
    },
    flowOf: (windowId) => (current?.window.id === windowId ? current.flow : 'firstLogin'),
  };
}
