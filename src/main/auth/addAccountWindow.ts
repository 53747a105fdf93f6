import { isSameEmail } from 'corvane-spec';
import type { TFunction } from 'i18next';
import type { LoginPageParams, PageParams } from '#common/pageParams/index.ts';
import type { HostWindow } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';
import { loginWindowSize } from '../window/mainWindow.ts';
import { getPageUrl, setAppViewParams } from '../window/pageUrl.ts';
import type { AddAccountFlow } from './accountLogin.ts';

const logger = getLogger('main.auth');

type OpenFlow = Exclude<AddAccountFlow, 'firstLogin'>;

interface SignInRequest {
  flow: OpenFlow;
  email: string | undefined;
}

/** The window in which a user signs in beside the accounts that run already. */
export interface AddAccountWindow {
  /**
   * Brings the window to the front if it shows this already. If a sign-in is finishing there, the window
   * opens again after it.
   */
  open(flow: OpenFlow, email?: string): Promise<void>;
  /**
   * After a sign-in. The window opens again for what was requested meanwhile, if it was opened for
   * somebody else, or if it has added nothing: a service may sign in whom it still knows, without a
   * question. It asks the next time.
   */
  close(signedInEmail: string, wasRunning: boolean): Promise<void>;
  /** Why the user at a window signs in. */
  flowOf(windowId: number): AddAccountFlow;
}

export function createAddAccountWindow({
  createWindow,
  title,
  getPageParams,
  forgetSignIn,
  isFinishing,
  t,
}: {
  createWindow: SecureWindowFactory;
  title: string;
  getPageParams: () => PageParams;
  /** Has the service forget in its sign-in page who has signed in there. */
  forgetSignIn: (email: string) => Promise<void>;
  /** Whether the sign-in in a window is about to succeed. */
  isFinishing: (windowId: number) => boolean;
  t: TFunction;
}): AddAccountWindow {
  let current: (SignInRequest & { window: HostWindow; next?: SignInRequest }) | undefined;
  let lastOpening: Promise<void> = Promise.resolve();

  async function open(flow: OpenFlow, email?: string, reason?: string): Promise<void> {
    if (current) {
      const { window } = current;
      const isShown = current.flow === flow && current.email === email;
      const isBusy = !isShown && isFinishing(window.id);
      if (isBusy) current.next = { flow, email };
      if (isShown || isBusy) return window.focus();
      await window.destroy();
    }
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
    const expired = () => t('desktop.mail.account.restore_failed.content', { email });
    const notice = reason ?? (flow === 'reverify' ? expired() : undefined);
    const params: LoginPageParams = { ...getPageParams(), email, notice };
    await window.center();
    await window.loadUrl(setAppViewParams({ url: getPageUrl('loginV2'), params }).href);
  }

  const openNext: typeof open = (...request) => {
    // One after another: whoever presses twice gets one window.
    lastOpening = lastOpening.catch(() => undefined).then(() => open(...request));
    return lastOpening;
  };

  return {
    open: (flow, email) => openNext(flow, email),
    async close(signedInEmail, wasRunning) {
      if (!current) return;
      const { window, flow, email, next } = current;
      await window.destroy();
      const isSignedIn = (each?: string) => each !== undefined && isSameEmail(each, signedInEmail);
      const hasAddedNothing = flow === 'addAccount' && wasRunning;
      const isDone = (!email || isSignedIn(email)) && !hasAddedNothing;
      const isNextWanted = next && !isSignedIn(next.email);
      if (isDone && !isNextWanted) return;
      await forgetSignIn(signedInEmail).catch((error) =>
        logger.error('removing the cookies of a sign-in failed', error),
      );
      if (isNextWanted) return openNext(next.flow, next.email);
      const known = () => t('desktop.mail.account.already_added', { email: signedInEmail });
      await openNext(flow, email, hasAddedNothing ? known() : undefined);
    },
    flowOf: (windowId) => (current?.window.id === windowId ? current.flow : 'firstLogin'),
  };
}
