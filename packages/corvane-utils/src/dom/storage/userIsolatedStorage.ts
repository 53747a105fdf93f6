import { type EitherResult, ok } from 'corvane-err-utils';
import { createSingletonCachePromiseFn } from '../../cache/singletonCachePromiseFn.ts';
import { getItem, removeItem, type StoredItem, setItem } from './localStorageItem.ts';

/** The stored key of an item. Later versions read it too, so its form stays as it is. */
export function prefixKey({
  appId,
  userId,
  key,
}: {
  appId: string;
  userId: string;
  key: string;
}): string {
  return JSON.stringify([appId, userId, key]);
}

export interface UserIsolatedStorage {
  getItem: (key: string) => EitherResult<unknown>;
  setItem: (key: string, item: StoredItem) => EitherResult<undefined>;
  removeItem: (key: string) => void;
}

/** A part of the page's local storage that belongs to one user and one area of the application. */
export function createUserIsolatedStorage({
  userId,
  appId,
}: {
  userId: string;
  appId: string;
}): UserIsolatedStorage {
  const storedKey = (key: string) => prefixKey({ appId, userId, key });
  return {
    getItem: (key) => getItem(storedKey(key)),
    setItem: (key, item) => setItem(storedKey(key), item),
    removeItem: (key) => removeItem(storedKey(key)),
  };
}

export interface AsyncUserIsolatedStorage {
  getItem: (key: string) => Promise<EitherResult<unknown>>;
  setItem: (key: string, item: StoredItem) => Promise<EitherResult<undefined>>;
  removeItem: (key: string) => Promise<EitherResult<undefined>>;
}

/** The same for a user who has to be looked up first; a failed look-up is tried again. */
export function createAsyncUserIsolatedStorage({
  getUserId,
  appId,
}: {
  getUserId: () => Promise<EitherResult<string>>;
  appId: string;
}): AsyncUserIsolatedStorage {
  const getCachedUserId = createSingletonCachePromiseFn(getUserId);

  async function use<T>(
    operation: (storage: UserIsolatedStorage) => EitherResult<T>,
  ): Promise<EitherResult<T>> {
    const userId = await getCachedUserId();
    if (userId.isErr()) return userId;
    return operation(createUserIsolatedStorage({ userId: userId.value, appId }));
  }

  return {
    getItem: (key) => use((storage) => storage.getItem(key)),
    setItem: (key, item) => use((storage) => storage.setItem(key, item)),
    removeItem: (key) =>
      use((storage) => {
        storage.removeItem(key);
        return ok();
      }),
  };
}
