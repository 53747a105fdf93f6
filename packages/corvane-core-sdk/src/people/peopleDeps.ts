import type { Observable } from 'corvane-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { contactStorageType } from './constants.ts';
import type { VipContactListReactiveModel } from './contacts/vipContacts.ts';
import type { ContactsFoldersReactiveModel } from './folders/ContactsFoldersReactiveModel.ts';

export interface PeopleDeps extends SdkDeps {
  getContactsFoldersRM(): ContactsFoldersReactiveModel;
  getVipContactListRM(): VipContactListReactiveModel;
  /** Advances when a mail group is created, for which the event bus has no event. */
  createdMailGroupCount: Observable<number>;
}

/** The parameters that name the account's own contact storage. */
export async function getContactStorage(deps: Pick<SdkDeps, 'getUserSettingField'>) {
  const storageOwner = await deps.getUserSettingField('email');
  return { storageOwner, storageType: contactStorageType } as const;
}
