import type { EitherResult } from 'corvane-err-utils';
import type { ReactiveModel } from 'corvane-utils';

export type ContactFolder = { id: string; name: string; system?: boolean; isShared?: boolean };

type SavedContact = {
  /** Absent for a new contact. */
  id?: string;
  basicInfo: { email: string; name: string; firstName?: string };
  tagIds: string[];
};

/** What adding a contact needs of an account's people SDK. */
export interface ContactStore {
  saveContact(contact: SavedContact): Promise<EitherResult<{ contactId: string }>>;
  createContactFolder(folder: { folderName: string }): Promise<EitherResult<{ id: string }>>;
  getContactsFoldersRM(): Pick<
    ReactiveModel<unknown, { dataList?: readonly ContactFolder[] }>,
    'value' | 'isComplete' | 'onUpdate' | 'onComplete'
  >;
}

const ungroupedFolderId = '100000000';

/** A contact without folders is filed under the ungrouped ones. */
export function toSavedContact({
  id,
  tagIds = [],
  ...basicInfo
}: SavedContact['basicInfo'] & { id?: string; tagIds?: string[] }): SavedContact {
  return { id, basicInfo, tagIds: tagIds.length > 0 ? tagIds : [ungroupedFolderId] };
}
