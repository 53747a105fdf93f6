import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { LoginInfo } from './getLoginInfo.ts';
import type { ServerEntryPointAndConfig } from './getServerEntryPointAndConfig.ts';
import type { TokenInfo } from './tokenRequests.ts';

/** What a sign-in brings: the tokens, and where the account's service is. */
export interface LoginOutcome {
  serverEntryPointAndConfig: ServerEntryPointAndConfig;
  tokenInfo: TokenInfo;
}

/** Whether a URL is the one with which the login page hands back its response. */
export function isLoginReturnUrl(url: string): boolean {
  const query = URL.parse(url)?.searchParams;
  return Boolean(query?.has('state') && (query.has('code') || query.has('error')));
}

/** Finishes an attempt to sign in with the URL that the login page ended on. */
export async function completeLogin(
  { auth, serverEntryPointAndConfig }: LoginInfo,
  returnUrl: string,
): Promise<EitherResult<LoginOutcome>> {
  const query = URL.parse(returnUrl)?.searchParams;
  if (query?.get('state') !== auth.state) {
    return err({
      code: GlobalErrCode.AUTH_STATE_MISMATCH,
      reason: 'the login page answered another attempt to sign in',
    });
  }
  const authCode = query.get('code');
  if (!authCode) {
    return err({
      code: GlobalErrCode.AUTH_STATUS_ERROR,
      reason: 'the login page ended without an authorisation code',
    });
  }
  const tokens = await auth.getTokenByAuthCode(authCode);
  return tokens.applyOnOk((tokenInfo) => ({ serverEntryPointAndConfig, tokenInfo }));
}
