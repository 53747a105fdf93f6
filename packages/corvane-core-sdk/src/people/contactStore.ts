import type { SdkDeps } from '../base/sdkDeps.ts';
import { contactStorageType } from './constants.ts';

/** The parameters that name the account's own contact storage. */
export async function getContactStorage(deps: Pick<SdkDeps, 'getUserSettingField'>) {
  const storageOwner = await deps.getUserSettingField('email');
  return { storageOwner, storageType: contactStorageType } as const;
}
