/*
 * Starts the crypto SDK and offers two ways to unlock an account's SM9 key: from local storage or
 * from the server. Either one needs the user's login and yields a single object that joins the
 * SDK's SM4 operations with the SM9 functions of the loaded key.
 */
import type { EitherResult } from 'corvane-err-utils';
import {
  type CryptoSDK,
  initialize,
  LogLevel,
  LogModel,
  type SecurityMiddleware,
  type SM4Operations,
  type SM9Crypto,
} from 'corvane-olym-crypto-sdk';

/** Keys that end sooner are renewed. */
const minimumValidityDays = 5;

/** Everything that protected mail needs once the account's key is unlocked. */
export type OLYMCryptoApi = SM4Operations & SM9Crypto;

export function getOLYMCryptoApi({
  cryptoSDK,
  sm9Crypto,
}: {
  cryptoSDK: CryptoSDK;
  sm9Crypto: SM9Crypto;
}): OLYMCryptoApi {
  // Leaves out the functions that manage the SDK itself, because every API made from the same SDK
  // shares it and none should be able to end it for the others.
  const { uninitialize: _, createSM9CryptoService: __, ...sm4Operations } = cryptoSDK;
  return { ...sm4Operations, ...sm9Crypto };
}

interface Login {
  user: string;
  password: string;
}

export interface OLYMCryptoService {
  loadSM9KeyFromLocal(login: Login): Promise<EitherResult<OLYMCryptoApi>>;
  loadSM9KeyFromServer(login: Login): Promise<EitherResult<OLYMCryptoApi>>;
}

export function createOLYMCryptoService(
  middleware: SecurityMiddleware,
  options: { logPath: string; keyStorageRootPath: string; serverUrl: string; deviceId: string },
): EitherResult<OLYMCryptoService> {
  const { logPath, keyStorageRootPath, serverUrl, deviceId } = options;
  const cryptoSDK = initialize(middleware, {
    logConfig: { logModel: LogModel.All, logLevel: LogLevel.Func, path: logPath },
    minimumValidityDays,
  });
  const toApi = (sm9Crypto: SM9Crypto) => getOLYMCryptoApi({ cryptoSDK, sm9Crypto });
  // If the key service can't be created, its error is returned here, before any login is tried.
  return cryptoSDK.createSM9CryptoService({ keyStorageRootPath }).applyOnOk((service) => ({
    loadSM9KeyFromLocal: async (login) =>
      (await service.loadSM9KeyFromLocal(login)).applyOnOk(toApi),
    loadSM9KeyFromServer: async (login) =>
      (await service.loadSM9KeyFromServer({ ...login, serverUrl, deviceId })).applyOnOk(toApi),
  }));
}
