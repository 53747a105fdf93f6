import { type EitherResult, ok } from 'corvane-err-utils';
import type { LoginOutcome } from 'corvane-login-sdk';
import type { CookieSession } from '../cookies/index.ts';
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
  session: CookieSession;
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
    session,
    signal,
    ...parameters
  }: LoginAccountParameters,
  saveOptions?: SaveAccountOptions,
): Promise<EitherResult<AccountRegistration & { userEmail: string }>> {
  const getToken = async () => ok(outcome.tokenInfo.accessToken);
  const info = await getAccountInfo({
    deviceId,
    appVersion,
    userAgent,
    session,
    signal,
    clientId: parameters.clientId,
    ssoGatewayUrl: outcome.serverEntryPointAndConfig.serverEntryPoint.ssoGateway,
    accessTokenManager: { getAccessToken: getToken, refreshAccessToken: getToken },
  });
  if (info.isErr()) return info;
  const { email, ...ids } = info.value;
  const registered = await accounts.ensureInstance(
    { ...parameters, mode: 'newLogin', email, login: { ...outcome, ...ids }, signal },
    saveOptions,
  );
  return registered.applyOnOk((registration) => ({ ...registration, userEmail: email }));
}
