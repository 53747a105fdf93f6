/*
 * Fetches the people of a whole source and turns them into select items. The list lookups share
 * one path: request, then conversion by `applyOnOk` on success. Conversion drops people without an
 * email address, so a result can hold fewer items than the source. A department is the exception,
 * as it becomes a single item and its members are not fetched.
 */
import type { Department } from 'corvane-core-sdk';
import { type EitherResult, ok } from 'corvane-err-utils';
import { useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { getDepartmentPath } from '../departments/departmentNames.ts';
import { useDepartmentApi } from '../departments/useDepartmentApi.ts';
import { type SelectItem, toUserItem } from './selection.ts';
import { entriesToMailBoxes, profilesToMailBoxes } from './toMailBoxes.ts';

export type ItemLookup = Promise<EitherResult<readonly SelectItem[]>>;

const profilesToItems = (profiles: Parameters<typeof profilesToMailBoxes>[0]) =>
  profilesToMailBoxes(profiles).map(toUserItem);

/** The lookups behind the buttons that add a whole source. */
export function useSelectAll() {
  const { peopleSDK } = useCoreSDK();
  const { enableV2DepartmentAPI: useOpenApi } = useFeatureSet();
  const { getDepartmentChain } = useDepartmentApi();
  return {
    selectAllContactOfDepartment: async (departmentId: string): ItemLookup =>
      (await peopleSDK.getAllAccountList({ departmentId, useOpenApi })).applyOnOk(profilesToItems),

    selectAllVipContact: async (): ItemLookup =>
      (await peopleSDK.getAllVipContactList()).applyOnOk(profilesToItems),

    selectAllRecentRecipient: async (): ItemLookup =>
      (await peopleSDK.getAllRecentRecipientList()).applyOnOk(profilesToItems),

    selectAllContactOfContactGroup: async (contactListId: string): ItemLookup =>
      (await peopleSDK.getAllContactList({ contactListId })).applyOnOk(({ entries }) =>
        profilesToItems(entries),
      ),

    selectAllSharedContact: async (folderId: string): ItemLookup =>
      (await peopleSDK.getAllSharedContacts(folderId)).applyOnOk((contacts) =>
        entriesToMailBoxes(contacts).map(toUserItem),
      ),

    /** The department as one item, named by its path where that can be read. */
    async selectDepartment({ id, name }: Department): ItemLookup {
      // The chain only improves the name, so a failed or unavailable lookup falls back to an empty
      // chain and the method still returns Ok.
      const found = await getDepartmentChain?.(id);
      const chain = found?.isOk() ? found.value : [];
      // `||` rather than `??`, so that an empty path also falls through to the first name in the
      // chain, then to the department's own name.
      const path = getDepartmentPath(chain) || chain[0]?.name || name;
      return ok([{ type: 'mail_dept', mailDeptId: id, name: path }]);
    },
  };
}
