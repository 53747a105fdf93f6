/*
 * Binds the asynchronous storage of a user to one key and one type. Reading passes through the
 * user look-up, the storage and then the type check, and a failure at any of these comes back as
 * an error result.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { StoredItem } from './localStorageItem.ts';
import { createAsyncUserIsolatedStorage } from './userIsolatedStorage.ts';

export interface UserIsolatedAsyncCacheObject<T extends StoredItem> {
  /** The stored item, or nothing when there is none. */
  getValue: () => Promise<EitherResult<T | undefined>>;
  setValue: (item: T) => Promise<EitherResult<undefined>>;
  remove: () => Promise<EitherResult<undefined>>;
}

/** One stored item of a user, whose type is checked when it is read. */
export function createUserIsolatedAsyncCacheObject<T extends StoredItem>({
  appId,
  getUserId,
  key,
  typeCheck,
}: {
  appId: string;
  getUserId: () => Promise<EitherResult<string>>;
  key: string;
  typeCheck: (item: unknown) => item is T;
}): UserIsolatedAsyncCacheObject<T> {
  const storage = createAsyncUserIsolatedStorage({ getUserId, appId });
  return {
    async getValue() {
      const item = await storage.getItem(key);
      if (item.isErr()) return item;
      // A missing item is answered before the type check, which would otherwise report it as a
      // mismatch. A stored null does go on to the check.
      if (item.value === undefined) return ok();
      if (typeCheck(item.value)) return ok(item.value);
      // The mismatching item stays in the storage; it is up to the caller to overwrite or remove
      // it.
      return err({
        code: GlobalErrCode.STORAGE_DATA_TYPE_NOT_MATCH,
        reason: `cached data type not match. key: ${key}`,
      });
    },
    setValue: (item) => storage.setItem(key, item),
    remove: () => storage.removeItem(key),
  };
}
