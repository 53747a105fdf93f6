import type { EitherResult } from 'corvane-err-utils';

/** Where requests get the access token of their account. */
export interface AccessTokenManager {
  getAccessToken(): Promise<EitherResult<string>>;
  /**
   * Renews the token. A caller that names the token which the service refused gets the newer one
   * at once when another request has already brought it.
   */
  refreshAccessToken(refusedToken?: string): Promise<EitherResult<string>>;
}
