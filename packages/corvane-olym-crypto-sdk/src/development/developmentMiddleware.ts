/*
 * Implements the middleware's operations in Node and turns thrown errors into result codes. An
 * engine is created first; its handle then leads to a directory of stored keys and, after a login
 * or a load from the key server, to the unlocked private key. Envelopes need that unlocked state,
 * whereas the SM4 operations take their key as an argument and no engine. Results pass through
 * `run` or `runAsync`, which log them and keep exceptions from the caller, except for
 * `SetDebugMode`, which returns nothing.
 */
import { appendFileSync, createReadStream, createWriteStream } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import type { z } from 'zod';
import {
  type DevicePrivateInfo,
  type EngineHandle,
  type MiddlewareResult,
  ResultCode,
  type SecurityMiddleware,
} from '../securityMiddleware.ts';
import {
  keyServerPaths,
  type LoadKeyResponse,
  loadKeyResponse,
  publicKeysResponse,
} from './keyServerProtocol.ts';
import { listKeys, storeKey, unlockKey } from './keyStore.ts';
import {
  decryptBytes,
  decryptChunks,
  encryptBytes,
  encryptChunks,
  getEncryptedSize,
  NotIntactError,
} from './sm4.ts';
import { decryptForUser, encryptForUsers } from './userEnvelope.ts';

/**
 * `unlocked` is missing until a login or a load succeeds. The server's address is kept with the
 * key because `encryptEnvelope` asks that same server for the recipients' keys.
 */
interface Engine {
  directory: string;
  unlocked?: { privateKey: Buffer; serverUrl: string };
}

type Refusal = Extract<LoadKeyResponse, { refusal: string }>['refusal'];

/**
 * `satisfies` makes the type check fail when the protocol gains a refusal that has no result code
 * here.
 */
const refusals = {
  wrongPassword: ResultCode.WRONG_PASSWORD,
  usedPassword: ResultCode.USED_PASSWORD,
  expiredPassword: ResultCode.EXPIRED_PASSWORD,
  noKey: ResultCode.NO_KEY,
  expiredKey: ResultCode.EXPIRED_KEY,
} satisfies Record<Refusal, ResultCode>;

const keyServerTimeoutMs = 10_000;
/**
 * How much of a file is read at once: 262,144 bytes, so a file of 1 MiB passes through in about
 * four pieces rather than being held whole.
 */
const chunkBytes = 256 * 1024;

/**
 * For development and tests: SM4 as Node has it, and users' keys from the stand-in service. It reads
 * nothing that a vendor's middleware has written, nor the reverse.
 */
export function createDevelopmentMiddleware(): SecurityMiddleware {
  // A handle is an index into this list. Nothing is removed from it, so handles stay valid as long
  // as the middleware does.
  const engines: Engine[] = [];
  let logPath = '';

  function getEngine(handle: EngineHandle): Engine {
    const engine = engines[handle];
    // Inside `run` or `runAsync` this plain error becomes `GM_FAILURE`, as it carries no code of
    // its own.
    if (!engine) throw new Error(`there is no engine ${handle}`);
    return engine;
  }

  /** Logs names and result codes, never data. */
  function log<Result extends MiddlewareResult<unknown>>(name: string, result: Result): Result {
    if (logPath) {
      const line = `${new Date().toISOString()} ${name} ${result.resultCode}\n`;
      try {
        appendFileSync(logPath, line, { mode: 0o600 });
      } catch {
        // On a full disk, mails can still be read.
      }
    }
    return result;
  }

  // For synchronous operations only: a promise would be logged as a success before it settles, and
  // its rejection would get past the `catch`.
  function run<Value>(name: string, operation: () => Value): MiddlewareResult<Value> {
    try {
      return log(name, success(operation()));
    } catch (exception) {
      return log(name, toFailure(exception));
    }
  }

  async function runAsync<Value>(
    name: string,
    operation: () => Promise<Value>,
  ): Promise<MiddlewareResult<Value>> {
    try {
      // Without `await` here, a rejection would not reach the `catch` below.
      return log(name, success(await operation()));
    } catch (exception) {
      return log(name, toFailure(exception));
    }
  }

  return {
    SetDebugMode(_logModel, _logLevel, path) {
      logPath = path;
    },
    // `push` returns the new length, so the first engine gets handle 0 and the second 1.
    createEngine: (directory) => run('createEngine', () => engines.push({ directory }) - 1),

    GetDevicePrivateInfoEx: (handle) =>
      run('GetDevicePrivateInfoEx', () => ({
        devicePrivateInfos: listKeys(getEngine(handle).directory).map(
          ({ deviceId, userId, validEnd }): DevicePrivateInfo => ({
            deviceID: deviceId,
            privateInfos: [{ userId, validEnd }],
          }),
        ),
      })),

    LoginLocalDeviceMulti: (handle, deviceId, userId, password) =>
      runAsync('LoginLocalDeviceMulti', async () => {
        const engine = getEngine(handle);
        // The device must match exactly, the user regardless of case: "Li" finds a key stored for
        // "li".
        const isWanted = (key: { deviceId: string; userId: string }) =>
          key.deviceId === deviceId && key.userId.toLowerCase() === userId.toLowerCase();
        const stored = listKeys(engine.directory).find(isWanted);
        if (!stored) throw new MiddlewareFailure(ResultCode.NO_KEY);
        // A key that doesn't decrypt means a wrong password here. Untranslated, the same error
        // would be reported as `NOT_INTACT`, as for changed data.
        const privateKey = await unlockKey(stored, password).catch((exception) => {
          throw exception instanceof NotIntactError
            ? new MiddlewareFailure(ResultCode.WRONG_PASSWORD)
            : exception;
        });
        // Set only after unlocking, so a failed login leaves an earlier unlocked key in place.
        engine.unlocked = { privateKey, serverUrl: stored.serverUrl };
        return undefined;
      }),

    loadKeyFromServer: (handle, { serverUrl, password, ...owner }) =>
      runAsync('loadKeyFromServer', async () => {
        const engine = getEngine(handle);
        const request = { ...owner, password };
        const url = `${serverUrl}/${keyServerPaths.loadKey}`;
        const response = await requestKeyServer(url, request, loadKeyResponse);
        // A refusal is a valid answer, so it keeps its own code instead of counting as an
        // unreachable server.
        if ('refusal' in response) throw new MiddlewareFailure(refusals[response.refusal]);
        const privateKey = Buffer.from(response.privateKey, 'base64');
        const { validEnd } = response;
        // Stored before it is unlocked: if writing fails, the engine keeps its previous state. The
        // password given to the server also goes to `storeKey`.
        await storeKey(
          engine.directory,
          { ...owner, serverUrl, validEnd },
          { privateKey, password },
        );
        engine.unlocked = { privateKey, serverUrl };
        return undefined;
      }),

    CryptEncryptEx: (_algorithm, key, input) =>
      run('CryptEncryptEx', () => ({ output: encryptBytes(key, input) })),
    CryptDecryptEx: (_algorithm, key, input) =>
      run('CryptDecryptEx', () => ({ output: decryptBytes(key, input) })),
    P7SKCWriteEncapFile: (_algorithm, key, input, output) =>
      runAsync('P7SKCWriteEncapFile', () => convertFile(encryptChunks, key, input, output)),
    // The success is logged before the caller reads any chunk, so an error during reading reaches
    // the reader and not the result code.
    encryptContent: async (_algorithm, key, { chunks, size }) =>
      run('encryptContent', () => ({
        chunks: encryptChunks(key, chunks),
        size: getEncryptedSize(size),
      })),
    P7SKCReadEncapFile: (key, input, output) =>
      runAsync('P7SKCReadEncapFile', () => convertFile(decryptChunks, key, input, output)),

    encryptEnvelope: (handle, recipientList, input) =>
      runAsync('encryptEnvelope', async () => {
        const { serverUrl } = getUnlocked(getEngine(handle));
        // A user listed twice is asked for once.
        const userIds = [...new Set(recipientList)];
        const url = `${serverUrl}/${keyServerPaths.listPublicKeys}`;
        const { keys } = await requestKeyServer(url, { userIds }, publicKeysResponse);
        const known = new Set(keys.map(({ userId }) => userId));
        const missing = userIds.filter((userId) => !known.has(userId));
        // One missing key fails the whole envelope, and the failure names the users concerned.
        // This comes before the check for expiry, so a list with both kinds reports only the
        // missing ones.
        if (missing.length > 0) throw new MiddlewareFailure(ResultCode.NO_KEY, missing);
        // `validEnd` is in seconds and `Date.now()` in milliseconds: 1,000 stands for 1,000,000. A
        // key that ends at this very moment counts as expired.
        const expired = keys.filter(({ validEnd }) => validEnd * 1000 <= Date.now());
        if (expired.length > 0) {
          const owners = expired.map(({ userId }) => userId);
          throw new MiddlewareFailure(ResultCode.EXPIRED_KEY, owners);
        }
        const publicKeys = keys.map(({ publicKey }) => publicKey);
        return { output: encryptForUsers(publicKeys, input) };
      }),

    decryptEnvelope: (handle, input) =>
      run('decryptEnvelope', () => ({
        output: decryptForUser(getUnlocked(getEngine(handle)).privateKey, input),
      })),
  };
}

class MiddlewareFailure extends Error {
  /**
   * Leaving out `GM_SUCCESS` lets the type check tell failures from successes by their code.
   */
  readonly resultCode: Exclude<ResultCode, typeof ResultCode.GM_SUCCESS>;
  readonly userIds: string[] | undefined;

  constructor(resultCode: MiddlewareFailure['resultCode'], userIds?: string[]) {
    super(`result code ${resultCode}`);
    this.resultCode = resultCode;
    this.userIds = userIds;
  }
}

const success = <Value>(value: Value) => ({ resultCode: ResultCode.GM_SUCCESS, value });

function toFailure(exception: unknown) {
  if (exception instanceof MiddlewareFailure) {
    return { resultCode: exception.resultCode, userIds: exception.userIds };
  }
  // Other errors lose their message here; callers and the log see just `GM_FAILURE`.
  const isChanged = exception instanceof NotIntactError;
  return { resultCode: isChanged ? ResultCode.NOT_INTACT : ResultCode.GM_FAILURE };
}

function getUnlocked({ unlocked }: Engine) {
  if (!unlocked) throw new MiddlewareFailure(ResultCode.NO_KEY);
  return unlocked;
}

async function requestKeyServer<Schema extends z.ZodType>(
  url: string,
  body: unknown,
  schema: Schema,
): Promise<z.output<Schema>> {
  try {
    const response = await fetch(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(keyServerTimeoutMs),
    });
    // The HTTP status isn't looked at. An answer that isn't JSON or doesn't fit the schema ends in
    // the same code as a timeout or a refused connection.
    return schema.parse(await response.json());
  } catch {
    throw new MiddlewareFailure(ResultCode.KEY_SERVER_UNREACHABLE);
  }
}

/** The output takes its name when it is complete, so that half a file never counts as one. */
async function convertFile(
  convert: typeof encryptChunks,
  key: Uint8Array,
  inputFilePath: string,
  outputFilePath: string,
): Promise<undefined> {
  // Beside the output, so that the renaming stays within one directory and needs no copying.
  const unfinishedPath = `${outputFilePath}.corvanedownloading`;
  try {
    await pipeline(
      createReadStream(inputFilePath, { highWaterMark: chunkBytes }),
      (source: AsyncIterable<Buffer>) => convert(key, source),
      createWriteStream(unfinishedPath, { mode: 0o600 }),
    );
    await rename(unfinishedPath, outputFilePath);
  } catch (exception) {
    // `force` ignores a file that was never created, as when the input can't be opened; otherwise
    // that error would replace the real one.
    await rm(unfinishedPath, { force: true });
    throw exception;
  }
}
