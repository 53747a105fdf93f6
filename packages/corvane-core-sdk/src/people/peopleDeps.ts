import type { Observable } from 'corvane-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';
import type { VipContactListReactiveModel } from './contacts/vipContacts.ts';
import type { ContactsFoldersReactiveModel } from './folders/ContactsFoldersReactiveModel.ts';

export interface PeopleDeps extends SdkDeps {
  getContactsFoldersRM(): ContactsFoldersReactiveModel;
  getVipContactListRM(): VipContactListReactiveModel;
  /** Advances when a mail group is created, for which the event bus has no event. */
  createdMailGroupCount: Observable<number>;
}
