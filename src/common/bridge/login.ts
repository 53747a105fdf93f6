import type { SerializedResult } from 'corvane-err-utils';

/** Who wants to sign in: a user by email address, or somebody of an organisation by its domain. */
export type SignInRequest =
  | { method: 'email'; email: string }
  | { method: 'domain'; domain: string; idpProtocol?: string }
  | { method: 'pallwickQrCode'; domain: string };

/**
 * How far a sign-in has come: the service is being looked for, the user signs in at the service's
 * page in a window of the application or in the system's browser, the account is being opened.
 */
export type SignInStep = 'findingService' | 'inWindow' | 'inBrowser' | 'openingAccount';

/** Signing in, for the login pages. */
export interface LoginContract {
  methods: {
    /**
     * Signs a user in and goes on to the home page; false when the user has changed their mind. An
     * error's message is fit to be shown.
     */
    signIn(request: SignInRequest): SerializedResult<boolean>;
    /** Brings the service's page to the front again. */
    showSignInPage(): void;
    cancelSignIn(): void;
    /** Leaves a page that resumes or has failed to resume a saved login. */
    returnToInitialLoginPage(): SerializedResult<undefined>;
  };
  events: { signInStep: [step: SignInStep] };
}
