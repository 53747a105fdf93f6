import type { ContactBaseInfo } from 'corvane-request-routes';
import { PagedListReactiveModel } from '../../base/PagedListReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getSystemEnv } from '../../utils/readConfig.ts';
import {
  ContactListPageSize,
  ContactsSystemFolderIds,
  DefaultContactListMaxPageSize,
} from '../constants.ts';
import { getContactStorage } from '../contactStore.ts';
import { loadAllEntries } from '../entriesWhenLoaded.ts';
import type { ContactsFoldersValue } from '../folders/ContactsFoldersReactiveModel.ts';
import type { PeopleDeps } from '../peopleDeps.ts';

interface ContactListParams {
  contactListId: string;
  pageSize?: number;
}

async function getRecipientCountLimit(deps: SdkDeps): Promise<number> {
  return (await getSystemEnv(deps)).longConfig?.rcpCountLimit ?? DefaultContactListMaxPageSize;
}

/** The personal contacts of one folder. */
export class ContactListReactiveModel extends PagedListReactiveModel<
  ContactBaseInfo,
  { accessPermission: string }
> {
  constructor(deps: PeopleDeps, params: ContactListParams) {
    const { contactListId, pageSize = ContactListPageSize } = params;
    super({
      async fetchPage({ offset, missingCount }) {
        const pageCount = Math.max(1, Math.ceil(missingCount / pageSize));
        const response = await deps.requestClient.request('ContactsQueryContactList', {
          ...(await getContactStorage(deps)),
          query: JSON.stringify({ tagId: contactListId }),
          offset,
          length: Math.min(pageCount * pageSize, await getRecipientCountLimit(deps)),
        });
        return response.applyOnOk(({ dataList, total }) => ({
          entries: dataList.map(({ baseInfo }) => baseInfo),
          total,
        }));
      },
      onTotalChange: (num) =>
        deps.globalEventBus.emit('UpdateContactsNum', { contactFolderId: contactListId, num }),
    });

    const followPermission = ({ dataList }: ContactsFoldersValue) => {
      const accessPermission = dataList.find(({ id }) => id === contactListId)?.accessPermission;
      if (accessPermission && accessPermission !== this.value.accessPermission) {
        this.patch({ accessPermission });
      }
    };
    const folders = deps.getContactsFoldersRM();
    followPermission(folders.value);
    this.addCleanup(folders.onUpdate(followPermission));
    this.addCleanup(
      deps.globalEventBus.subscribe({
        // An emptied list would lose the user's scroll position and selection at every save.
        ContactListRefresh: () => void this.reload({ isSilence: true }),
        RemoveContactFolder: () => {
          // The folder's contacts move here.
          if (contactListId === ContactsSystemFolderIds.UnGrouped) {
            void this.reload({ isSilence: true });
          }
        },
        ContactListItemsRemove: ({ contactIds }) =>
          this.removeEntries(({ id }) => contactIds.includes(id)),
        ContactsImport: ({ groupId }) => {
          if ([groupId, ContactsSystemFolderIds.AllMailContacts].includes(contactListId)) {
            void this.reload();
          }
        },
      }),
    );
  }
}

export function getContactListRM(deps: PeopleDeps, params: ContactListParams) {
  return new ContactListReactiveModel(deps, params);
}

/** All contacts of a folder, in the largest pages. */
export async function getAllContactList(deps: PeopleDeps, params: { contactListId: string }) {
  const pageSize = await getRecipientCountLimit(deps);
  const loaded = await loadAllEntries(getContactListRM(deps, { ...params, pageSize }));
  return loaded.applyOnOk((entries) => ({ entries }));
}
