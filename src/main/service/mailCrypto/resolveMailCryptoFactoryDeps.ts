/*
 * Turns the edition's dependencies, its configuration and an account's storage into what that
 * account's mail encryption needs. Nothing is read from the storage or loaded here: getUid and
 * initializeOLYMCrypto do so when they are called. The latter gathers uid and device id and starts
 * the SDK with the account's own key folder.
 */
import { join } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ApiGatewayHttpClient } from 'corvane-httpclient';
import type { UserStorage } from '../storage/index.ts';
import type { OLYMCryptoApi } from './createOLYMCryptoService.ts';
import type { InitializeOLYMSDK } from './initializeOLYMSDK.ts';

/** What the main process gives every account of an edition with protected mail. */
export interface MailCryptoDependency {
  olymSdkLogFilePath: string;
  deviceName: string;
  tempDir: string;
  initializeOLYMSDK: InitializeOLYMSDK;
}

/** The same for one account. */
export interface MailCryptoFactoryDeps {
  /** How many people can receive one protected mail. */
  encryptRecipientLimit: number;
  tempDir: string;
  getUid(): Promise<EitherResult<string>>;
  initializeOLYMCrypto(
    apiGatewayHttpClient: ApiGatewayHttpClient,
    /** Whether the key on this device no longer counts. */
    options?: { isKeyReplaced: boolean },
  ): Promise<EitherResult<OLYMCryptoApi>>;
}

/**
 * Also stands in for a limit that isn't made of digits only: '2' gives 2, while '-1' or 'many'
 * gives 300.
 */
const defaultRecipientLimit = 300;

/** Undefined in an edition without protected mail. */
export function resolveMailCryptoFactoryDeps({
  mailCrypto,
  customConfig,
  userStorage,
  accountRootPath,
}: {
  mailCrypto: MailCryptoDependency | undefined;
  customConfig: Readonly<Record<string, string>>;
  userStorage: UserStorage;
  accountRootPath: string;
}): EitherResult<MailCryptoFactoryDeps | undefined> {
  if (!mailCrypto) return ok(undefined);
  const { olym_server_url: serverUrl, compose_multi_send_ete_secure_limit: limit } = customConfig;
  // Checked only after the edition is known to have protected mail; one without it needs no server
  // and gets no error.
  if (!serverUrl) {
    const code = GlobalErrCode.LOGIN_OLYM_SERVER_URL_IS_EMPTY;
    return err({ code, reason: 'olym_server_url is empty' });
  }
  // Reads the storage at each call, so a uid that is stored later still counts.
  const getUid = () =>
    requireValue(userStorage.getUid(), {
      code: GlobalErrCode.DESKTOP_GET_UID_ERROR,
      reason: 'get uid error',
    });

  return ok({
    encryptRecipientLimit: limit && /^\d+$/.test(limit) ? Number(limit) : defaultRecipientLimit,
    tempDir: mailCrypto.tempDir,
    getUid,
    // With isKeyReplaced, the SDK start skips the local key and asks the key server, then
    // overwrites the stored password if that succeeds.
    async initializeOLYMCrypto(apiGatewayHttpClient, { isKeyReplaced } = { isKeyReplaced: false }) {
      const uid = await getUid();
      if (uid.isErr()) return uid;
      const deviceId = await requireValue(userStorage.getDeviceId(), {
        code: GlobalErrCode.DESKTOP_GET_DEVICE_ID_ERROR,
        reason: 'get device id failed',
      });
      if (deviceId.isErr()) return deviceId;
      try {
        // The await matters: without it, a rejection would pass the catch below by. The storage's
        // functions are handed over detached, so they must work without `this`.
        return await mailCrypto.initializeOLYMSDK({
          apiGatewayHttpClient,
          getValueFromStorage: userStorage.getOlymConfig,
          setValueToStroage: userStorage.setOlymConfig,
          // Without its password, the key on this device can't be used.
          getLastOtpPassword: isKeyReplaced
            ? async () => ok(undefined)
            : userStorage.getOlymLastOtpPassword,
          setLastOtpPassword: userStorage.setOlymLastOtpPassword,
          serverUrl,
          logPath: mailCrypto.olymSdkLogFilePath,
          keyStorageRootPath: join(accountRootPath, 'keyStorage'),
          deviceName: mailCrypto.deviceName,
          uid: uid.value,
          deviceId: deviceId.value,
        });
      } catch (cause) {
        // Loading the middleware or creating the key folder can throw; the caller gets that as a
        // result like other failures.
        return err({
          code: GlobalErrCode.CRYPTO_CREATE_ENGINE_ERROR,
          reason: 'initializeOLYMSDK threw unexpectedly',
          cause,
        });
      }
    },
  });
}

/**
 * Makes a missing value an error. An empty string counts as missing, and only a failed read adds a
 * cause, which tells the two cases apart under the same code.
 */
async function requireValue(
  reading: Promise<EitherResult<string | undefined>>,
  error: { code: string; reason: string },
): Promise<EitherResult<string>> {
  const read = await reading;
  if (read.isErr()) return err({ ...error, cause: read.value });
  return read.value ? ok(read.value) : err(error);
}
