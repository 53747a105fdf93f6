import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { toNumericBoolean } from 'corvane-interface';
import type { ContactFolderRecord } from 'corvane-request-routes';
import { CreationGuard } from '../../base/CreationGuard.ts';
import { type IsAdded, noteItems } from '../../base/noteItems.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import {
  ContactFolderPermission,
  ContactsSystemFolderIds,
  contactStorageType,
} from '../constants.ts';
import { getContactStorage } from '../contactStore.ts';
import type { PeopleDeps } from '../peopleDeps.ts';
import { queryContactFolders } from './ContactsFoldersReactiveModel.ts';

const creations = new CreationGuard<string>();

async function addFolder(deps: SdkDeps, name: string): Promise<EitherResult<ContactFolderRecord>> {
  const response = await deps.requestClient.request('ContactsCreateContactFolder', {
    ...(await getContactStorage(deps)),
    funcName: 'contactAddTag',
    parameters: JSON.stringify({ name }),
  });
  return response.applyOnOk(({ data }) => data);
}

export async function createContactFolder(deps: SdkDeps, { folderName }: { folderName: string }) {
  const trimmed = folderName.trim();
  if (!trimmed) {
    return err({
      code: GlobalErrCode.PEOPLE_CONTACT_FOLDER_NAME_EMPTY,
      reason: 'group name is empty',
    });
  }
  const created = await creations.create(deps.globalEventBus, {
    content: trimmed,
    sent: trimmed,
    find: async () =>
      (await queryContactFolders(deps, await deps.getUserSettingField('email'))).applyOnOk(
        (folders) => folders.find(({ name, storageTagId }) => name === trimmed && !storageTagId),
      ),
    save: async (found) => (found ? ok(found) : addFolder(deps, trimmed)),
  });
  if (created.isErr()) return created;
  deps.globalEventBus.emit('NewContactFolder', created.value);
  const { id, name, storagePerm, total } = created.value;
  return ok({ id, name, storagePerm, total });
}

export async function removeContactFolder(
  deps: SdkDeps,
  { folderId }: { folderId: string },
): Promise<EitherResult<undefined>> {
  const storage = await getContactStorage(deps);
  const response = await deps.requestClient.request('ContactsRemoveContactFolder', {
    ...storage,
    funcName: 'contactRemoveTag',
    parameters: folderId,
  });
  if (response.isErr()) return response;
  deps.globalEventBus.emit('RemoveContactFolder', { folderId });
  return ok();
}

const acceptances = new CreationGuard<IsAdded>();

/** Adds a folder that another user shares; `storageTagId` is its id in that user's storage. */
export async function acceptContactFolderShare(
  deps: SdkDeps,
  { owner, storageTagId }: { owner: string; storageTagId: string },
): Promise<EitherResult<{ id: string; name: string }>> {
  const storageDesc = { owner, type: contactStorageType };
  const storage = await getContactStorage(deps);
  const key = 'ContactsAcceptContactFolderShare';
  const list = () => queryContactFolders(deps, storage.storageOwner);
  const noted = await noteItems(list);
  if (noted.isErr()) return noted;
  const accepted = await acceptances.create(deps.globalEventBus, {
    content: JSON.stringify([owner, storageTagId]),
    lookalikes: storageTagId,
    sent: noted.value,
    find: async (isAdded) =>
      (await list()).applyOnOk((folders) =>
        folders.find((folder) => folder.storageTagId === storageTagId && isAdded(folder)),
      ),
    async save(found) {
      if (found) return ok({ data: found });
      return deps.requestClient.request(key, {
        ...storage,
        funcName: 'contactAddTag',
        parameters: JSON.stringify({ name: '', storageDesc, storageTagId }),
      });
    },
  });
  if (accepted.isErr()) return accepted;
  deps.globalEventBus.emit('AcceptSharedContactFolder', {});
  const { id, name } = accepted.value.data;
  return ok({ id, name });
}

export type ContactFolderShareError = BasicError & { failedEmails: readonly string[] };

/** Grants or changes access; the permission "-" withdraws it. */
export async function changeContactFolderShareTo(
  deps: PeopleDeps,
  params: { folderId: string; emails: readonly string[]; permission: string },
): Promise<EitherResult<undefined, ContactFolderShareError>> {
  const { folderId, emails, permission } = params;
  const isShare = permission !== ContactFolderPermission.None;
  const storage = await getContactStorage(deps);
  const response = await deps.requestClient.request('ContactsChangeContactFolderShareTo', {
    ...storage,
    shareObject: folderId,
    addresses: JSON.stringify(emails),
    isClear: '0',
    isShare: toNumericBoolean(isShare),
    perm: isShare ? permission : '',
  });
  if (response.isErr()) return err({ ...response.value, failedEmails: emails });
  await deps.getContactsFoldersRM().reload({ isSilence: true });
  const { failList = [] } = response.value;
  if (failList.length === 0) return ok();
  return err({
    code: GlobalErrCode.PEOPLE_CHANGE_FOLDER_SHARE_TO_PARTIAL_FAILED,
    reason: 'change folder share to partial failed',
    failedEmails: failList.map(({ email }) => email),
  });
}

/** The folders of a user that the account may add to its own. */
export async function searchAuthorizedSharedContactsFolderList(
  deps: SdkDeps,
  { userEmail }: { userEmail: string },
): Promise<EitherResult<{ storageTagId: string; name: string }[]>> {
  const { UnGrouped, AllMailContacts, Starred } = ContactsSystemFolderIds;
  const unshareable: string[] = [UnGrouped, AllMailContacts, Starred];
  return (await queryContactFolders(deps, userEmail)).applyOnOk((folders) => {
    // The folder of all contacts cannot be shared, so only the owner ever sees it.
    const isOwnStorage = folders.some(({ id }) => id === AllMailContacts);
    return folders
      .filter(
        ({ shareInfo }) =>
          !isOwnStorage || shareInfo?.aclList?.some(({ rcp }) => rcp.displayEmail === userEmail),
      )
      .filter(({ id, storageTagId }) => !unshareable.includes(id) && !storageTagId)
      .map(({ id, name }) => ({ storageTagId: id, name }));
  });
}
