import { type EitherResult, ok } from 'corvane-err-utils';
import { openKeyValueStore } from './database/keyValueStore.ts';
import type { SecretProtection } from './secrets/secretProtection.ts';

export const AppConfigKey = {
  RefreshToken: 'RefreshToken',
  /** What the service's sign-in page has left in the browser. */
  SignInCookies: 'SignInCookies',
  SucceededAutoDiscoverUrl: 'SucceededAutoDiscoverUrl',
  RuntimeBootstrapSnapshot: 'RuntimeBootstrapSnapshot',
  AccessPolicy: 'AccessPolicy',
  Signatures: 'Signatures',
  BusinessSignatures: 'BusinessSignatures',
  Features: 'Features',
  NavigationShortcuts: 'NavigationShortcuts',
  OfflineCacheSettings: 'OfflineCacheSettings',
  OfflineCleanupAt: 'OfflineCleanupAt',
} as const;
export type AppConfigKey =
  | (typeof AppConfigKey)[keyof typeof AppConfigKey]
  /** The content of one signature. */
  | `Signature:${string}`;

/** How many opened attachments an account keeps on disk. */
export const PREVIEW_CACHE_LIMIT = 1000;

type Outcome<T> = Promise<EitherResult<T>>;

/** What one account keeps between starts: tokens, keys and settings, each under protection. */
export interface UserStorage {
  /** The stored text, or nothing; also when its protection can't be undone any more. */
  getAppConfig(key: AppConfigKey): Outcome<string | undefined>;
  setAppConfig(key: AppConfigKey, value: string): Outcome<undefined>;
  getAutoDiscoverUrl(): Outcome<string | undefined>;
  setAutoDiscoverUrl(url: string): Outcome<undefined>;
  deleteRefreshToken(): Outcome<undefined>;
  /** The account's id at the service, and the id under which the service knows this device. */
  getUid(): Outcome<string | undefined>;
  setUid(uid: string): Outcome<undefined>;
  getDeviceId(): Outcome<string | undefined>;
  setDeviceId(deviceId: string): Outcome<undefined>;
  /** What the security middleware keeps for the account. */
  getOlymConfig(key: string): Outcome<string | undefined>;
  setOlymConfig(key: string, value: string): Outcome<undefined>;
  getOlymLastOtpPassword(): Outcome<string | undefined>;
  setOlymLastOtpPassword(password: string): Outcome<undefined>;
  /** Closes the database after all writes that have begun. */
  close(): Outcome<undefined>;
}

/** Opens the user database of an account. */
export async function createUserStorage(
  userDbPath: string,
  secrets: SecretProtection,
): Outcome<UserStorage> {
  const opened = await openKeyValueStore(userDbPath);
  if (opened.isErr()) return opened;
  const store = opened.value;

  async function get(key: string): Outcome<string | undefined> {
    const stored = store.get(key);
    return stored.isErr() || stored.value === undefined ? stored : secrets.unprotect(stored.value);
  }

  const writes = new Set<Outcome<undefined>>();

  async function write(key: string, value: string): Outcome<undefined> {
    const protectedValue = await secrets.protect(value);
    return protectedValue.isErr() ? protectedValue : store.set(key, protectedValue.value);
  }

  function set(key: string, value: string): Outcome<undefined> {
    const writing = write(key, value).finally(() => writes.delete(writing));
    writes.add(writing);
    return writing;
  }

  const appConfig = (key: AppConfigKey) => `appConfig/${key}`;
  const olymConfig = (key: string) => `olymConfig/${key}`;
  const accountValue = (name: string) => `account/${name}`;

  return ok({
    getAppConfig: (key) => get(appConfig(key)),
    setAppConfig: (key, value) => set(appConfig(key), value),
    getAutoDiscoverUrl: () => get(appConfig(AppConfigKey.SucceededAutoDiscoverUrl)),
    setAutoDiscoverUrl: (url) => set(appConfig(AppConfigKey.SucceededAutoDiscoverUrl), url),
    deleteRefreshToken: async () => store.delete(appConfig(AppConfigKey.RefreshToken)),
    getUid: () => get(accountValue('uid')),
    setUid: (uid) => set(accountValue('uid'), uid),
    getDeviceId: () => get(accountValue('deviceId')),
    setDeviceId: (deviceId) => set(accountValue('deviceId'), deviceId),
    getOlymConfig: (key) => get(olymConfig(key)),
    setOlymConfig: (key, value) => set(olymConfig(key), value),
    getOlymLastOtpPassword: () => get(accountValue('olymLastOtpPassword')),
    setOlymLastOtpPassword: (password) => set(accountValue('olymLastOtpPassword'), password),
    async close() {
      await Promise.allSettled(writes);
      return store.close();
    },
  });
}
