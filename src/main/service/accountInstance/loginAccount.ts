import { type EitherResult, ok } from 'corvane-err-utils';
import type { LoginOutcome } from 'corvane-login-sdk';
import type { HostCookie } from '../../host/index.ts';
import type { AccountCookies } from '../cookies/index.ts';
import { getAccountInfo } from '../httpClient/index.ts';
import type { SaveAccountOptions } from '../storage/index.ts';
import type { AccountInstanceParameters } from './accountInstance.ts';
import type {
  AccountInstancesController,
  AccountRegistration,
} from './accountInstancesController.ts';

export interface LoginAccountParameters
  extends Omit<AccountInstanceParameters, 'mode' | 'login' | 'email' | 'enableDesktopOfflineMode'> {
  accounts: AccountInstancesController;
  /** What the sign-in has brought. */
  outcome: LoginOutcome;
  /** The id of this installation. */
  deviceId: string;
  appVersion: string;
  userAgent: string;
  cookies: AccountCookies;
  /** Aborted when the user has changed their mind. */
  signal?: AbortSignal;
}

/** Finds out who has signed in, and starts and remembers that account. */
export async function loginAccount(
  {
    accounts,
    outcome,
    deviceId,
    appVersion,
    userAgent,
    cookies,
    signal,
    ...parameters
  }: LoginAccountParameters,
  saveOptions?: SaveAccountOptions,
): Promise<EitherResult<AccountRegistration & { userEmail: string }>> {
  const getToken = async () => ok(outcome.tokenInfo.accessToken);
  /** They have no owner yet. */
  const received: HostCookie[] = [];
  const info = await getAccountInfo({
    deviceId,
    appVersion,
    userAgent,
    session: { setCookie: async (cookie) => void received.push(cookie) },
    signal,
    clientId: parameters.clientId,
    ssoGatewayUrl: outcome.serverEntryPointAndConfig.serverEntryPoint.ssoGateway,
    accessTokenManager: { getAccessToken: getToken, refreshAccessToken: getToken },
  });
  if (info.isErr()) return info;
  const { email, ...ids } = info.value;
  for (const cookie of received)
    void cookies
      .of(email)
      .setCookie(cookie)
      .catch(() => undefined);
  const registered = await accounts.ensureInstance(
    { ...parameters, mode: 'newLogin', email, login: { ...outcome, ...ids }, signal },
    saveOptions,
  );
  if (registered.isErr() && !accounts.getInstance(email)) cookies.remove(email);
  return registered.applyOnOk((registration) => ({ ...registration, userEmail: email }));
}
