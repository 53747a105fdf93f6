/*
 * Wraps a `SecurityMiddleware` so that callers get an `EitherResult` instead of a numeric result
 * code. The SM4 operations need only a key. Those for users run in a fixed order: create a service
 * over a key directory, load a key from that directory or from the server, and only then receive
 * an `SM9Crypto`. Whatever comes from one service shares its engine handle, and the unlocked key
 * stays with the engine, not in the returned objects.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { describeKeyFailure } from './keyLoadFailures.ts';
import { loadSM9KeyFromLocal } from './loadSM9KeyFromLocal.ts';
import {
  type Content,
  CryptoAlgorithm,
  type EngineHandle,
  type LogLevel,
  type LogModel,
  type MiddlewareResult,
  ResultCode,
  type SecurityMiddleware,
} from './securityMiddleware.ts';

const dayMs = 24 * 60 * 60 * 1000;
const sm4 = CryptoAlgorithm.ALG_CIPHER_SM4_CBC;

type FileOperation = (
  key: Uint8Array,
  inputFilePath: string,
  outputFilePath: string,
) => Promise<EitherResult<undefined>>;

/** Ciphers under a 16-byte key; they need no user's key. */
export interface SM4Operations {
  sm4CBCEncrypt(key: Uint8Array, input: Uint8Array): EitherResult<Uint8Array>;
  sm4CBCDecrypt(key: Uint8Array, input: Uint8Array): EitherResult<Uint8Array>;
  sm4CBCEncryptFileWithPKCS7Envelope: FileOperation;
  /** The same for a file that passes through. */
  sm4CBCEncryptContentWithPKCS7Envelope(
    key: Uint8Array,
    content: Content,
  ): Promise<EitherResult<Content>>;
  sm4CBCDecryptFileWithPKCS7Envelope: FileOperation;
}

/** Envelopes for users, by their ids. Decryption uses the key that was loaded. */
export interface SM9Crypto {
  sm9EncryptWithPKCS7Envelope(
    recipientList: readonly string[],
    input: Uint8Array,
  ): Promise<EitherResult<{ encryptedData: Uint8Array }>>;
  sm9DecryptWithPKCS7Envelope(input: Uint8Array): EitherResult<{ decryptedData: Uint8Array }>;
}

export interface SM9CryptoService {
  loadSM9KeyFromLocal(login: { user: string; password: string }): Promise<EitherResult<SM9Crypto>>;
  loadSM9KeyFromServer(login: {
    user: string;
    password: string;
    serverUrl: string;
    deviceId: string;
  }): Promise<EitherResult<SM9Crypto>>;
}

export interface CryptoSDK extends SM4Operations {
  uninitialize(): void;
  createSM9CryptoService(options: { keyStorageRootPath: string }): EitherResult<SM9CryptoService>;
}

/** Turns a middleware's result codes into Results. */
export function initialize(
  middleware: SecurityMiddleware,
  {
    logConfig,
    minimumValidityDays,
  }: {
    logConfig?: { logModel: LogModel; logLevel: LogLevel; path?: string };
    /**
     * Applies to `loadSM9KeyFromLocal` only; a key from the server isn't checked against it here.
     */
    minimumValidityDays: number;
  },
): CryptoSDK {
  if (logConfig) {
    middleware.SetDebugMode(logConfig.logModel, logConfig.logLevel, logConfig.path ?? '');
  }
  // These errors say which operation failed; `toResult` adds the middleware's own code to say why.
  const encryptError = {
    code: GlobalErrCode.CRYPTO_SM4_ENCRYPT_ERROR,
    reason: 'sm4 encrypt error',
  };
  const decryptError = {
    code: GlobalErrCode.CRYPTO_SM4_DECRYPT_ERROR,
    reason: 'sm4 decrypt error',
  };
  const encryptFileError = {
    code: GlobalErrCode.CRYPTO_ENCRYPT_FILE_ERROR,
    reason: 'encrypt file error',
  };
  const decryptFileError = {
    code: GlobalErrCode.CRYPTO_DECRYPT_FILE_ERROR,
    reason: 'decrypt file error',
  };

  return {
    uninitialize: () => undefined,
    sm4CBCEncrypt: (key, input) =>
      toResult(middleware.CryptEncryptEx(sm4, key, input), encryptError).applyOnOk(getOutput),
    sm4CBCDecrypt: (key, input) =>
      toResult(middleware.CryptDecryptEx(sm4, key, input), decryptError).applyOnOk(getOutput),
    sm4CBCEncryptFileWithPKCS7Envelope: async (key, input, output) =>
      toResult(await middleware.P7SKCWriteEncapFile(sm4, key, input, output), encryptFileError),
    sm4CBCEncryptContentWithPKCS7Envelope: async (key, content) =>
      toResult(await middleware.encryptContent(sm4, key, content), encryptFileError),
    // Unlike writing, reading passes no algorithm to the middleware.
    sm4CBCDecryptFileWithPKCS7Envelope: async (key, input, output) =>
      toResult(await middleware.P7SKCReadEncapFile(key, input, output), decryptFileError),

    createSM9CryptoService({ keyStorageRootPath }) {
      const engine = toResult(middleware.createEngine(keyStorageRootPath), {
        code: GlobalErrCode.CRYPTO_CREATE_ENGINE_ERROR,
        reason: 'create engine error',
      });
      // The engine is opened once for each service, and both loaders close over its handle. If it
      // can't be opened, the caller gets the error and no service.
      return engine.applyOnOk((engineHandle) => ({
        async loadSM9KeyFromLocal(login) {
          // For example, 5 days become 5 * 86,400,000 = 432,000,000 ms, the unit that the loader
          // compares in.
          const minimumValidityPeriod = minimumValidityDays * dayMs;
          const options = { ...login, engineHandle, minimumValidityPeriod };
          const loaded = await loadSM9KeyFromLocal(middleware, options);
          return loaded.applyOnOk(() => createSM9Crypto(middleware, engineHandle));
        },
        // The middleware's `KeyRequest` calls the user `userId`, so the field is renamed;
        // `password`, `serverUrl` and `deviceId` pass unchanged.
        async loadSM9KeyFromServer({ user: userId, ...login }) {
          const loaded = await middleware.loadKeyFromServer(engineHandle, { ...login, userId });
          // `describeKeyFailure` is used instead of `toResult`, so that the caller can tell a
          // wrong password from an expired key or an unreachable server.
          return loaded.resultCode === ResultCode.GM_SUCCESS
            ? ok(createSM9Crypto(middleware, engineHandle))
            : err(describeKeyFailure(loaded));
        },
      }));
    },
  };
}

/**
 * Holds no key itself: decryption relies on what the engine has unlocked, so this is called only
 * after a load has succeeded.
 */
function createSM9Crypto(middleware: SecurityMiddleware, engineHandle: EngineHandle): SM9Crypto {
  return {
    async sm9EncryptWithPKCS7Envelope(recipientList, input) {
      const encrypted = await middleware.encryptEnvelope(engineHandle, recipientList, input);
      return encrypted.resultCode === ResultCode.GM_SUCCESS
        ? ok({ encryptedData: encrypted.value.output })
        : err(describeKeyFailure(encrypted));
    },
    sm9DecryptWithPKCS7Envelope(input) {
      const decrypted = middleware.decryptEnvelope(engineHandle, input);
      return decrypted.resultCode === ResultCode.GM_SUCCESS
        ? ok({ decryptedData: decrypted.value.output })
        : err(describeKeyFailure(decrypted));
    },
  };
}

const getOutput = ({ output }: { output: Uint8Array }) => output;

/**
 * Puts the middleware's code in `sdkErrorCode` beside the fixed code and reason. `userIds` of a
 * failure are dropped here, so operations that need them go through `describeKeyFailure`.
 */
function toResult<Value>(
  result: MiddlewareResult<Value>,
  error: { code: string; reason: string },
): EitherResult<Value> {
  return result.resultCode === ResultCode.GM_SUCCESS
    ? ok(result.value)
    : err({ ...error, sdkErrorCode: result.resultCode });
}
