import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import type { EitherResult } from 'corvane-err-utils';
import { createOLYMCryptoService, type OLYMCryptoApi } from './createOLYMCryptoService.ts';
import { getOLYMPassword, type KeyPasswordSource } from './keyPassword.ts';
import type { LoadSecurityMiddleware } from './loadSecurityMiddleware.ts';

export interface OLYMAccount extends KeyPasswordSource {
  uid: string;
  serverUrl: string;
  logPath: string;
  keyStorageRootPath: string;
  getLastOtpPassword(): Promise<EitherResult<string | undefined>>;
  setLastOtpPassword(password: string): Promise<EitherResult<undefined>>;
}

export type InitializeOLYMSDK = (account: OLYMAccount) => Promise<EitherResult<OLYMCryptoApi>>;

/**
 * Unlocks an account's key: the one on this device with the password that it was stored under, or
 * else a fresh one from the key server. Nothing of the middleware is loaded before the first call.
 */
export function createInitializeOLYMSDK(
  loadSecurityMiddleware: LoadSecurityMiddleware,
): InitializeOLYMSDK {
  return async (account) => {
    const middleware = await loadSecurityMiddleware();
    const { keyStorageRootPath } = account;
    // Without its parents: after a sign-out, the account's deleted folder must not come back.
    if (!existsSync(keyStorageRootPath)) await mkdir(keyStorageRootPath, { mode: 0o700 });
    const created = createOLYMCryptoService(middleware, account);
    if (created.isErr()) return created;
    const service = created.value;
    const { uid: user } = account;

    const lastPassword = await account.getLastOtpPassword();
    if (lastPassword.isOk() && lastPassword.value) {
      const local = await service.loadSM9KeyFromLocal({ user, password: lastPassword.value });
      if (local.isOk()) return local;
    }

    const password = await getOLYMPassword(account);
    if (password.isErr()) return password;
    const loaded = await service.loadSM9KeyFromServer({ user, password: password.value });
    // If this fails, the next start fetches the key again.
    if (loaded.isOk()) await account.setLastOtpPassword(password.value);
    return loaded;
  };
}
