import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

/** Reads the token that guards a page's own requests against forged ones. */
export class CSRFTokenManager {
  readonly #readCookies: () => string;

  /** `readCookies` returns the cookies of the page's document. */
  constructor(readCookies: () => string) {
    this.#readCookies = readCookies;
  }

  getCSRFToken(): EitherResult<string> {
    const token = /(?:^|;\s*)_csrf_token_=([^;]+)/.exec(this.#readCookies())?.[1];
    if (token) return ok(token);
    return err({
      code: GlobalErrCode.CSRF_TOKEN_NOT_EXIST,
      reason: 'Cannot find csrf token from cookie',
    });
  }
}
