/**
 * What the client needs of a security middleware: a key store for each account, SM4 for data and
 * files, and envelopes that only their recipients can open. A vendor's library is connected by an
 * adapter with these operations, which keeps its synchronous file and network calls off the main
 * thread.
 */
export interface SecurityMiddleware {
  /** Logs to the file at `path`; nowhere if that is empty. */
  SetDebugMode(logModel: LogModel, logLevel: LogLevel, path: string): void;
  /** Opens the key store in a directory, which exists. */
  createEngine(keyStorageRootPath: string): MiddlewareResult<EngineHandle>;
  GetDevicePrivateInfoEx(
    engineHandle: EngineHandle,
  ): MiddlewareResult<{ devicePrivateInfos: DevicePrivateInfo[] }>;
  /** Unlocks the keys that a device holds for a user. */
  LoginLocalDeviceMulti(
    engineHandle: EngineHandle,
    deviceId: string,
    userId: string,
    password: string,
  ): Promise<MiddlewareResult<undefined>>;
  /** Fetches a user's key, unlocks it, and keeps it in the key store, locked with the password. */
  loadKeyFromServer(
    engineHandle: EngineHandle,
    request: KeyRequest,
  ): Promise<MiddlewareResult<undefined>>;
  CryptEncryptEx(
    algorithm: CryptoAlgorithm,
    key: Uint8Array,
    input: Uint8Array,
  ): MiddlewareResult<{ output: Uint8Array }>;
  /** Fails for data that has been changed since its encryption. */
  CryptDecryptEx(
    algorithm: CryptoAlgorithm,
    key: Uint8Array,
    input: Uint8Array,
  ): MiddlewareResult<{ output: Uint8Array }>;
  P7SKCWriteEncapFile(
    algorithm: CryptoAlgorithm,
    key: Uint8Array,
    inputFilePath: string,
    outputFilePath: string,
  ): Promise<MiddlewareResult<undefined>>;
  /**
   * Encrypts what passes, in the format of `P7SKCWriteEncapFile`. If a library takes only files, its
   * adapter needs temporary ones, which it deletes.
   */
  encryptContent(
    algorithm: CryptoAlgorithm,
    key: Uint8Array,
    content: Content,
  ): Promise<MiddlewareResult<Content>>;
  /** The output file exists only if the whole input was intact. */
  P7SKCReadEncapFile(
    key: Uint8Array,
    inputFilePath: string,
    outputFilePath: string,
  ): Promise<MiddlewareResult<undefined>>;
  /** Encrypts for the users with these ids. */
  encryptEnvelope(
    engineHandle: EngineHandle,
    recipientList: readonly string[],
    input: Uint8Array,
  ): Promise<MiddlewareResult<{ output: Uint8Array }>>;
  /** Decrypts with the key that the engine has unlocked. */
  decryptEnvelope(
    engineHandle: EngineHandle,
    input: Uint8Array,
  ): MiddlewareResult<{ output: Uint8Array }>;
}

export type EngineHandle = number;

/** A file on its way, of which only a part is in memory. */
export interface Content {
  chunks: AsyncIterable<Uint8Array>;
  /** In bytes. */
  size: number;
}

export type MiddlewareResult<Value> =
  | { resultCode: typeof ResultCode.GM_SUCCESS; value: Value }
  | {
      resultCode: Exclude<ResultCode, typeof ResultCode.GM_SUCCESS>;
      /** The users because of whom an encryption failed. */
      userIds?: string[];
    };

export interface KeyRequest {
  serverUrl: string;
  deviceId: string;
  userId: string;
  password: string;
}

export interface DevicePrivateInfo {
  deviceID: string;
  privateInfos: {
    userId: string;
    /** When the key ends, in seconds since the epoch. */
    validEnd: number;
  }[];
}

export const ResultCode = {
  GM_SUCCESS: 0,
  /** Any failure that has no code of its own. */
  GM_FAILURE: 1,
  WRONG_PASSWORD: 2,
  USED_PASSWORD: 3,
  EXPIRED_PASSWORD: 4,
  NO_KEY: 5,
  EXPIRED_KEY: 6,
  KEY_SERVER_UNREACHABLE: 7,
  /** The data was changed, or was encrypted with another key. */
  NOT_INTACT: 8,
} as const;
export type ResultCode = (typeof ResultCode)[keyof typeof ResultCode];

export const CryptoAlgorithm = { ALG_CIPHER_SM4_CBC: 'sm4-cbc' } as const;
export type CryptoAlgorithm = (typeof CryptoAlgorithm)[keyof typeof CryptoAlgorithm];

export const LogModel = { All: 'all' } as const;
export type LogModel = (typeof LogModel)[keyof typeof LogModel];

export const LogLevel = { Func: 'func' } as const;
export type LogLevel = (typeof LogLevel)[keyof typeof LogLevel];
