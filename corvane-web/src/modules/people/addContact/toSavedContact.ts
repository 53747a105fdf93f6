import type { ContactToSave } from 'corvane-core-sdk';
import { ContactsSystemFolderIds } from 'corvane-interface';

/** A contact without folders is filed under the ungrouped ones. */
export function toSavedContact({
  id,
  tagIds = [],
  ...basicInfo
}: ContactToSave['basicInfo'] & { id?: string; tagIds?: string[] }): ContactToSave {
  return {
    id,
    basicInfo,
    tagIds: tagIds.length > 0 ? tagIds : [ContactsSystemFolderIds.UnGrouped],
  };
}
