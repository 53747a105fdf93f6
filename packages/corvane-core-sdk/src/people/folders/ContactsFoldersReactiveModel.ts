import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ContactFolderRecord } from 'corvane-request-routes';
import { profileToPerson } from 'corvane-spec';
import { LoadingModel, type LoadState } from '../../base/LoadingModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { ContactsSystemFolderIds, contactStorageType } from '../constants.ts';
import { getContactStorage } from '../contactStore.ts';

const { UnGrouped, AllMailContacts, Starred } = ContactsSystemFolderIds;

interface StoredFolders {
  contactFolders: readonly ContactFolderRecord[];
}

export type ContactFolder = ReturnType<typeof toContactFolder>;

export interface ContactsFoldersValue extends LoadState {
  dataList: readonly ContactFolder[];
}

function toContactFolder(folder: ContactFolderRecord) {
  const { id, name, total } = folder;
  return {
    id,
    name,
    total,
    system: Boolean(folder.system),
    /** The folder belongs to another user. */
    isShared: Boolean(folder.storageTagId),
    canShare: id !== UnGrouped && id !== AllMailContacts,
    shareACLList: (folder.shareInfo?.aclList ?? []).map(({ rcp, perm }) => ({
      rcp,
      ...profileToPerson(rcp),
      permission: perm,
    })),
    accessPermission: folder.storagePerm,
  };
}

export async function queryContactFolders(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  storageOwner: string,
): Promise<EitherResult<ContactFolderRecord[]>> {
  const response = await requestClient.request('ContactsQueryContactsFolders', {
    storageOwner,
    storageType: contactStorageType,
    funcName: 'contactListTag',
  });
  return response.applyOnOk(({ data }) => data);
}

/** The account's contact folders, without the starred one, which the VIP list stands for. */
export class ContactsFoldersReactiveModel extends LoadingModel<
  StoredFolders,
  ContactsFoldersValue
> {
  override isDropFromCache = false;
  readonly #deps: SdkDeps;

  static async loadData(deps: SdkDeps): Promise<EitherResult<ContactFolderRecord[]>> {
    return queryContactFolders(deps, await deps.getUserSettingField('email'));
  }

  constructor(deps: SdkDeps) {
    super({
      initValue: { contactFolders: [], isLoading: true },
      modelTransformer: ({ contactFolders, ...state }) => ({
        ...state,
        dataList: contactFolders.filter(({ id }) => id !== Starred).map(toContactFolder),
      }),
    });
    this.#deps = deps;
    this.followFailedWrites();
    void this.load();

    const refresh = () => void this.reload({ isSilence: true });
    const without = (folderId: string) =>
      this.originValue.contactFolders.filter(({ id }) => id !== folderId);
    this.addCleanup(
      deps.globalEventBus.subscribe({
        NewContactFolder: (folder) =>
          this.commit({ contactFolders: [...without(folder.id), folder] }),
        RemoveContactFolder: ({ folderId }) => {
          this.patch({ contactFolders: without(folderId) });
          // The folder's contacts move to the ungrouped ones.
          refresh();
        },
        AcceptSharedContactFolder: refresh,
        ContactsImport: refresh,
        UpdateContactsNum: ({ contactFolderId, num }) => {
          if (contactFolderId === undefined || typeof num !== 'number') refresh();
          else this.patch(this.#withFolder(contactFolderId, { total: num }));
        },
      }),
    );
  }

  /** Renames a folder. */
  async updateContactFolder(params: {
    id: string;
    name: string;
  }): Promise<EitherResult<undefined>> {
    const name = params.name.trim();
    if (!name) {
      const reason = 'update contact folder name is empty';
      return err({ code: GlobalErrCode.PEOPLE_CONTACT_FOLDER_NAME_EMPTY, reason });
    }
    const folder = this.originValue.contactFolders.find(({ id }) => id === params.id);
    if (!folder) {
      const reason = `could not find ${params.id} when update contact folder`;
      return err({ code: GlobalErrCode.PEOPLE_CONTACT_FOLDER_NOT_FOUND, reason });
    }
    const change = {
      ...(await getContactStorage(this.#deps)),
      funcName: 'contactUpdateTag',
      parameters: JSON.stringify({ ...folder, name, timeTag: Date.now() }),
    } as const;
    const response = await this.#deps.requestClient.request('ContactsUpdateContactFolder', change);
    if (response.isErr()) return response;
    this.commit(this.#withFolder(folder.id, { name }));
    return ok();
  }

  protected override async fetch() {
    const loaded = await ContactsFoldersReactiveModel.loadData(this.#deps);
    return loaded.applyOnOk((contactFolders) => ({ contactFolders }));
  }

  #withFolder(id: string, changes: Partial<ContactFolderRecord>): StoredFolders {
    const contactFolders = this.originValue.contactFolders.map((folder) =>
      folder.id === id ? { ...folder, ...changes } : folder,
    );
    return { contactFolders };
  }
}
