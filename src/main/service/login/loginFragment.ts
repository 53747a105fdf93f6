import { type BasicError, err, ok, serializeResult } from 'corvane-err-utils';
import type { LoginOutcome } from 'corvane-login-sdk';
import { BridgeFragment, type BridgePage } from 'desktop-bridge';
import type { LoginContract } from '#common/bridge/login.ts';
import { getLogger } from '../../monitor/logger.ts';
import { requestErrorToString } from '../../monitor/requestErrorToString.ts';
import { SignIn, type SignInOptions } from './signIn.ts';

const logger = getLogger('loginFragment');

export interface LoginFragmentOptions {
  /** How an attempt of the given page's user goes. */
  getSignInOptions(page: BridgePage): SignInOptions;
  /** Goes on with what a sign-in has brought; returns the error that its page should show. */
  openAccount(
    page: BridgePage,
    outcome: LoginOutcome,
    signal: AbortSignal,
  ): Promise<BasicError | undefined>;
  /** Calls back when a page's window has closed. */
  onPageClosed(page: BridgePage, listener: () => void): void;
  describeError(error: BasicError): { code: string; message: string };
  returnToInitialLoginPage(): Promise<void>;
}

/** Lets the login pages sign people in; each window has one attempt at a time. */
export function createLoginFragment(options: LoginFragmentOptions) {
  const attempts = new Map<number, SignIn>();

  function end({ id }: BridgePage): void {
    attempts.get(id)?.cancel();
    attempts.delete(id);
  }

  const fragment = new BridgeFragment<LoginContract>('login', {
    async signIn({ sender }, request) {
      const earlier = attempts.get(sender.id);
      if (earlier) earlier.cancel();
      else options.onPageClosed(sender, () => end(sender));
      const signIn = new SignIn(options.getSignInOptions(sender), (step) =>
        fragment.sendToWebcontents(sender, 'signInStep', step),
      );
      attempts.set(sender.id, signIn);
      function fail(error: BasicError) {
        signIn.cancel();
        const { reason } = error;
        return serializeResult<boolean>(err({ reason, ...options.describeError(error) }));
      }
      const outcome = await signIn.run(request);
      if (outcome.isErr()) {
        const text = requestErrorToString(outcome.value);
        logger.error(`[handleGetTokenResult] error: ${text}`);
        return fail(outcome.value);
      }
      if (!outcome.value) return serializeResult(ok(false));
      const error = await signIn.orCancelled(
        options.openAccount(sender, outcome.value, signIn.signal),
      );
      return error ? fail(error) : serializeResult(ok(!signIn.signal.aborted));
    },
    showSignInPage: ({ sender }) => attempts.get(sender.id)?.showPage(),
    cancelSignIn: ({ sender }) => attempts.get(sender.id)?.cancel(),
    async returnToInitialLoginPage() {
      await options.returnToInitialLoginPage();
      return serializeResult(ok());
    },
  });

  return {
    fragment,
    /** Whether closing a page's window now would lose a sign-in that is about to succeed. */
    isFinishing: (pageId: number) => attempts.get(pageId)?.isFinishing ?? false,
    /** Takes the response that the system's browser has handed to the application. */
    responseFromBrowser(url: string): void {
      for (const signIn of attempts.values()) signIn.responseFromBrowser(url);
    },
  };
}
