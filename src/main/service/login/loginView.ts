import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { normalizeUnknownError, withoutQuery } from 'corvane-httpclient';
import { isLoginReturnUrl } from 'corvane-login-sdk';
import type { HostWindow } from '../../host/index.ts';

/** How long the service's page has to stand still before its URL counts as its last one. */
const settleTime = 3000;

/** Why the service's page has ended: with the URL that carries its response, or for nothing. */
export type LoginViewEnd = EitherResult<string | undefined>;

type OpenLink = (url: string) => Promise<EitherResult<undefined>>;

/**
 * Shows the service's login page in a window of its own, which reaches nothing of the application.
 * Settles when the page hands back its response or the window is closed.
 */
export function showLoginView(
  view: HostWindow,
  { url, state, openLink }: { url: string; state: string; openLink: OpenLink },
): Promise<LoginViewEnd> {
  const { promise, resolve } = Promise.withResolvers<LoginViewEnd>();
  let settling: ReturnType<typeof setTimeout> | undefined;
  let isSettled = false;

  view.on('navigate', (target) => {
    clearTimeout(settling);
    if (!isLoginReturnUrl(target)) return true;
    if (URL.parse(target)?.searchParams.get('state') === state) {
      isSettled = true;
      resolve(ok(target));
      return false;
    }
    // An organisation's own login can pass by such a URL too. Only one where the page stays is a
    // response, though not to this attempt.
    settling = setTimeout(() => resolve(ok(target)), settleTime);
    return true;
  });
  view.on('closed', () => {
    clearTimeout(settling);
    resolve(ok(undefined));
  });
  setExternalUrlHandler(view, openLink, (error) => resolve(err(error)));
  loadLoginViewUrl(
    view,
    url,
    () => isSettled,
    (error) => resolve(err(error)),
  );
  return promise;
}

/** Opens what the login page wants in a window of its own with the system's programs. */
function setExternalUrlHandler(
  view: HostWindow,
  openLink: OpenLink,
  onError: (error: BasicError) => void,
): void {
  view.on('openWindow', async (url) => {
    const protocol = URL.parse(url)?.protocol;
    if (protocol !== 'http:' && protocol !== 'https:') return;
    const opened = await openLink(url);
    if (opened.isErr()) onError(opened.value);
  });
}

function loadLoginViewUrl(
  view: HostWindow,
  url: string,
  isNavigationCancelledByLogin: () => boolean,
  onError: (error: BasicError) => void,
): void {
  view.loadUrl(url).catch((exception: unknown) => {
    const { message } = normalizeUnknownError(exception);
    if (message.includes('ERR_ABORTED') || isNavigationCancelledByLogin()) return;
    onError({
      code: GlobalErrCode.WINDOW_MANAGER_LOAD_BROWSERVIEW_URL_ERROR,
      // The URL holds the state of the attempt.
      reason: message.replace(url, withoutQuery(url)),
    });
  });
}
