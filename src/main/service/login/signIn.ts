import { type EitherResult, ok } from 'corvane-err-utils';
import {
  completeLogin,
  generateAutoDiscoverUrlFromDomain,
  generateAutoDiscoverUrlFromEmail,
  getLoginInfo,
  type LoginInfo,
  type LoginOutcome,
} from 'corvane-login-sdk';
import type { SignInRequest, SignInStep } from '#common/bridge/login.ts';
import type { HostWindow } from '../../host/index.ts';
import { type LoginViewEnd, showLoginView } from './loginView.ts';

export interface SignInOptions {
  client: { clientId: string; userAgent: string; autoDiscoverUrls: readonly string[] };
  getLanguage(): string;
  getDeviceId(): string | undefined;
  /** Creates the window for the service's page, in front of the page that requests it. */
  createView(): Promise<HostWindow>;
  /** Opens a URL in the system's browser. */
  openLink(url: string): Promise<EitherResult<undefined>>;
}

/** One attempt of a user to sign in. */
export class SignIn {
  readonly #options: SignInOptions;
  readonly #onStep: (step: SignInStep) => void;
  readonly #stop = new AbortController();
  #expectedState: string | undefined;
  #hasResponse = false;
  readonly #browserResponse = Promise.withResolvers<LoginViewEnd>();
  /** Shows the service's page again, wherever it is. */
  showPage: () => void = () => undefined;

  constructor(options: SignInOptions, onStep: (step: SignInStep) => void) {
    this.#options = options;
    this.#onStep = onStep;
  }

  /** Aborted when the user has changed their mind. */
  get signal(): AbortSignal {
    return this.#stop.signal;
  }

  /** Whether the user has signed in, so that the account will be there in a moment. */
  get isFinishing(): boolean {
    return this.#hasResponse && !this.signal.aborted;
  }

  cancel(): void {
    this.#stop.abort();
  }

  /**
   * Takes the response of a login page in the system's browser. Any page can open such a URL; one of
   * another attempt changes nothing.
   */
  responseFromBrowser(url: string): void {
    const state = URL.parse(url)?.searchParams.get('state');
    if (state && state === this.#expectedState) this.#browserResponse.resolve(ok(url));
  }

  /** Runs the whole flow up to the account's tokens; nothing if the user cancels. */
  async run(request: SignInRequest): Promise<EitherResult<LoginOutcome | undefined>> {
    this.#onStep('findingService');
    const info = await this.orCancelled(this.#begin(request));
    if (!info || info.isErr()) return info ?? ok(undefined);

    const response = await this.orCancelled(this.#letUserSignIn(info.value));
    if (!response || response.isErr()) return response ?? ok(undefined);
    if (response.value === undefined) return ok(undefined);

    this.#hasResponse = true;
    this.#onStep('openingAccount');
    return (await this.orCancelled(completeLogin(info.value, response.value))) ?? ok(undefined);
  }

  #begin(request: SignInRequest): Promise<EitherResult<LoginInfo>> {
    const { client, getLanguage, getDeviceId } = this.#options;
    const derivedUrl =
      request.method === 'email'
        ? generateAutoDiscoverUrlFromEmail(request.email)
        : generateAutoDiscoverUrlFromDomain(request.domain);
    return getLoginInfo({
      ...client,
      ...request,
      autoDiscoverUrls: [...client.autoDiscoverUrls, ...(derivedUrl ? [derivedUrl] : [])],
      lang: getLanguage(),
      deviceId: getDeviceId(),
    });
  }

  async #letUserSignIn({ loginPage, auth }: LoginInfo): Promise<LoginViewEnd> {
    const { openLink, createView } = this.#options;
    const { url, openType } = loginPage;
    if (openType === 'external') {
      this.#expectedState = auth.state;
      this.#onStep('inBrowser');
      this.showPage = () => void openLink(url);
      const opened = await openLink(url);
      return opened.isErr() ? opened : this.#browserResponse.promise;
    }
    const view = await createView();
    const close = () => void view.destroy();
    if (this.signal.aborted) {
      close();
      return ok(undefined);
    }
    this.signal.addEventListener('abort', close);
    this.showPage = () => void view.focus();
    this.#onStep('inWindow');
    const end = await showLoginView(view, {
      url,
      state: auth.state,
      openLink,
    });
    close();
    return end;
  }

  /** Returns nothing as soon as the attempt is cancelled; what still comes then is dropped. */
  orCancelled<T>(step: Promise<T>): Promise<T | undefined> {
    const { signal } = this;
    if (signal.aborted) return Promise.resolve(undefined);
    const cancelled = new Promise<undefined>((resolve) =>
      signal.addEventListener('abort', () => resolve(undefined), { once: true }),
    );
    return Promise.race([step, cancelled]);
  }
}
