import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import type { SdkDeps } from '../base/sdkDeps.ts';

/** The parameters that name the account's calendar store. */
export async function getCalendarStore(deps: Pick<SdkDeps, 'getUserSettingField'>) {
  const storageOwner = await deps.getUserSettingField('email');
  return { storageOwner, storageType: QueryMimeItemsStorageTypes.Calendar };
}
