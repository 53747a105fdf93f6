import { ok } from 'corvane-err-utils';
import { createUserIsolatedAsyncCacheObject } from 'corvane-utils/dom';
import type { CoreSDK } from '#web/hooks/index.ts';

export type GetUserSettingField = CoreSDK['deps']['getUserSettingField'];

/** A string that this device remembers for one user. */
export function createUserCache(key: string, getUserSettingField: GetUserSettingField) {
  return createUserIsolatedAsyncCacheObject({
    key,
    appId: 'webmail',
    getUserId: async () => ok(await getUserSettingField('loginEmail')),
    typeCheck: (item) => typeof item === 'string',
  });
}
