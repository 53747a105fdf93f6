import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ContactFolderRecord } from 'corvane-request-routes';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import * as z from 'zod/mini';
import { checkResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { ContactsSystemFolderIds, contactStorageType } from '../constants.ts';
import { getContactStorage } from '../contactStore.ts';

const { UnGrouped, AllMailContacts, Starred } = ContactsSystemFolderIds;

interface StoredFolders {
  contactFolders: readonly ContactFolderRecord[];
  isLoading: boolean;
  error?: BasicError;
}

export type ContactFolder = ReturnType<typeof toContactFolder>;

export interface ContactsFoldersValue {
  dataList: readonly ContactFolder[];
  isLoading: boolean;
  error?: BasicError;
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
      email: rcp.displayEmail,
      name: rcp.displayName,
      permission: perm,
    })),
    accessPermission: folder.storagePerm,
  };
}

const folderList = z.object({ data: z.array(z.object({ id: z.string() })) });

export async function queryContactFolders(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  storageOwner: string,
): Promise<EitherResult<ContactFolderRecord[]>> {
  const response = await requestClient.request('ContactsQueryContactsFolders', {
    storageOwner,
    storageType: contactStorageType,
    funcName: 'contactListTag',
  });
  return checkResponse('ContactsQueryContactsFolders', response, folderList).applyOnOk(
    ({ data }) => data,
  );
}

/** The account's contact folders, without the starred one, which the VIP list stands for. */
export class ContactsFoldersReactiveModel extends ReactiveModel<
  StoredFolders,
  ContactsFoldersValue
> {
  override isDropFromCache = false;
  private readonly deps: SdkDeps;
  private readonly versions = new VersionMutex();
  private readonly unsubscribe: () => void;
  private isFetching = false;

  static async loadData(deps: SdkDeps): Promise<EitherResult<ContactFolderRecord[]>> {
    return queryContactFolders(deps, await deps.getUserSettingField('email'));
  }

  constructor(deps: SdkDeps) {
    super({
      initValue: { contactFolders: [], isLoading: false },
      modelTransformer: ({ contactFolders, isLoading, error }) => ({
        dataList: error
          ? []
          : contactFolders.filter(({ id }) => id !== Starred).map(toContactFolder),
        isLoading,
        error,
      }),
    });
    this.deps = deps;
    void this.reload();

    const refresh = () => void this.reload({ isSilence: true });
    const without = (folderId: string) =>
      this.originValue.contactFolders.filter(({ id }) => id !== folderId);
    this.unsubscribe = deps.globalEventBus.subscribe({
      NewContactFolder: (folder) => {
        const { error } = this.originValue;
        this.setValue({ contactFolders: [...without(folder.id), folder], isLoading: false });
        // After a failed load, the new folder may be the only one here.
        if (error) refresh();
        else this.supersedeRunningLoad();
      },
      RemoveContactFolder: ({ folderId }) => {
        this.setValue({ contactFolders: without(folderId), isLoading: false });
        // The folder's contacts move to the ungrouped ones.
        refresh();
      },
      AcceptSharedContactFolder: refresh,
      ContactsImport: refresh,
      UpdateContactsNum: ({ contactFolderId, num }) => {
        if (contactFolderId === undefined || typeof num !== 'number') refresh();
        else this.patchFolder(contactFolderId, { total: num });
      },
    });
  }

  deactivate(): void {
    this.unsubscribe();
  }

  async reload({ isSilence = false } = {}): Promise<EitherResult<undefined>> {
    if (!isSilence) this.setValue({ contactFolders: [], isLoading: true });
    const ticket = this.versions.update();
    this.isFetching = true;
    const result = await ContactsFoldersReactiveModel.loadData(this.deps);
    if (ticket.isExpired()) return ok();
    this.isFetching = false;
    if (result.isErr()) {
      this.setValue({ ...this.originValue, isLoading: false, error: result.value });
      return result;
    }
    this.setValue({ contactFolders: result.value, isLoading: false });
    return ok();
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
    const response = await this.deps.requestClient.request('ContactsUpdateContactFolder', {
      ...(await getContactStorage(this.deps)),
      funcName: 'contactUpdateTag',
      parameters: JSON.stringify({ ...folder, name, timeTag: Date.now() }),
    });
    if (response.isErr()) return response;
    this.patchFolder(folder.id, { name });
    this.supersedeRunningLoad();
    return ok();
  }

  private patchFolder(id: string, changes: Partial<ContactFolderRecord>): void {
    const contactFolders = this.originValue.contactFolders.map((folder) =>
      folder.id === id ? { ...folder, ...changes } : folder,
    );
    this.setValue({ ...this.originValue, contactFolders });
  }

  /** A load that started before a local change would undo it. */
  private supersedeRunningLoad(): void {
    if (this.isFetching) void this.reload({ isSilence: true });
  }
}
