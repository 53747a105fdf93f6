import { randomBytes, randomUUID } from 'node:crypto';
import type { EitherResult } from 'corvane-err-utils';
import { emailKey } from 'corvane-spec';
import { openKeyValueStore } from './database/keyValueStore.ts';

/** What the application remembers before any account is open. */
export const SystemConfigKey = {
  /** The address whose new login completed last; the next start resumes it. */
  LastestLoginUser: 'LastestLoginUser',
  DeviceId: 'DeviceId',
  /** In Base64. */
  AttachmentSigningKey: 'AttachmentSigningKey',
  PrivacyPolicyAccepted: 'PrivacyPolicyAccepted',
  EnableMultiAccountV2: 'EnableMultiAccountV2',
} as const;

/** The account that the user has chosen as the first among several. */
export const PRIMARY_ACCOUNT_EMAIL_KEY = 'PrimaryAccountEmail';

export const DesktopOfflineModeGrayPrefix = 'EnableDesktopOffline:';

/** The key under which the service's offline switch of an account is remembered. */
export function getDesktopOfflineModeGrayStorageKey(accountId: string): string {
  return DesktopOfflineModeGrayPrefix + emailKey(accountId);
}

/** The configuration of this installation, shared by all accounts. */
export interface SystemStorage {
  /** The stored text, or nothing. */
  getSystemConfig(key: string): EitherResult<string | undefined>;
  setSystemConfig(key: string, value: string | boolean): EitherResult<undefined>;
  getSystemConfigBoolean(key: string): EitherResult<boolean | undefined>;
  /** Removes a value only while it is still the expected one, in whatever case. */
  deleteSystemConfig(key: string, expectedValue: string): EitherResult<undefined>;
  close(): EitherResult<undefined>;
}

export async function openSystemStorage(path: string): Promise<EitherResult<SystemStorage>> {
  const opened = await openKeyValueStore(path);
  return opened.applyOnOk((store) => ({
    getSystemConfig: store.get,
    setSystemConfig: (key, value) => store.set(key, String(value)),
    getSystemConfigBoolean: (key) =>
      store.get(key).applyOnOk((value) => (value === undefined ? undefined : value === 'true')),
    deleteSystemConfig: store.delete,
    close: store.close,
  }));
}

/** The id of this installation, made when it is requested the first time. */
export const getDeviceId = (storage: SystemStorage) =>
  getOrCreate(storage, SystemConfigKey.DeviceId, randomUUID);

/** The key by which this installation recognises its own attachment URIs. */
export const getAttachmentSigningKey = (storage: SystemStorage) =>
  getOrCreate(storage, SystemConfigKey.AttachmentSigningKey, () =>
    randomBytes(32).toString('base64'),
  );

function getOrCreate(
  storage: SystemStorage,
  key: string,
  create: () => string,
): EitherResult<string> {
  const stored = storage.getSystemConfig(key);
  if (stored.isErr()) return stored;
  if (stored.value) return stored.applyOnOk(String);
  const value = create();
  return storage.setSystemConfig(key, value).applyOnOk(() => value);
}
