import { ContactFolderPermission, type PagedListValue } from 'corvane-core-sdk';
import { useCallback, useMemo } from 'react';
import {
  useCoreSDK,
  useFeatureSet,
  useIsOffline,
  useIsOrgSharedContactsEnable,
  useModel,
  useReloadWhenShown,
} from '#web/hooks/index.ts';
import type { PeopleMailGroupListId } from '../peopleNavigation.ts';

const noEntries: readonly never[] = [];

type PagedModel = {
  value: PagedListValue<unknown>;
  onUpdate(listener: () => void): () => void;
  loadMore(): unknown;
  reload(options: { isSilence: boolean }): unknown;
};

/** `loadMore` also retries a page that failed. */
export function usePagedList<Model extends PagedModel>(getModel: () => Model) {
  const { model, value } = useModel(getModel);
  const isOffline = useIsOffline();
  // A list that failed to load offers a retry.
  useReloadWhenShown(model, (list) => !isOffline && !list.value.error);
  const loadMore = useCallback(() => void model?.loadMore(), [model]);
  const entries: Model['value']['entries'] = value?.entries ?? noEntries;
  const { total, hasMore = false, isLoading = true, error } = value ?? {};
  return { value, entries, paging: { total, hasMore, isLoading, error, loadMore } };
}

export function useAccountListInfo(departmentId: string | undefined) {
  const { peopleSDK } = useCoreSDK();
  const { enableV2DepartmentAPI: useOpenApi } = useFeatureSet();
  const { entries, paging } = usePagedList(
    useCallback(
      () => peopleSDK.getAccountListRM({ departmentId, useOpenApi }),
      [peopleSDK, departmentId, useOpenApi],
    ),
  );
  return { accountList: entries, ...paging };
}

export function useGroupListInfo(listId: PeopleMailGroupListId) {
  const { peopleSDK } = useCoreSDK();
  const { entries, paging } = usePagedList(
    {
      company: peopleSDK.getCompanyMailGroupListRM,
      join: peopleSDK.getJoinedMailGroupListRM,
      manage: peopleSDK.getManageMailGroupListRM,
    }[listId],
  );
  return { mailGroupList: entries, ...paging };
}

export function useContactListInfo(contactListId: string) {
  const { peopleSDK } = useCoreSDK();
  const { value, entries, paging } = usePagedList(
    useCallback(() => peopleSDK.getContactListRM({ contactListId }), [peopleSDK, contactListId]),
  );
  const accessPermission = value?.accessPermission ?? ContactFolderPermission.ReadWrite;
  return { contactList: entries, accessPermission, ...paging, hasMore: value?.hasMore ?? true };
}

export function useSharedContactList(folderId: string) {
  const { peopleSDK } = useCoreSDK();
  const { entries, paging } = usePagedList(
    useCallback(() => peopleSDK.getSharedContactListRM(folderId), [peopleSDK, folderId]),
  );
  return { sharedContactList: entries, ...paging };
}

export function useVipContactList() {
  const { model, value } = useModel(useCoreSDK().peopleSDK.getVipContactListRM);
  const { entries = noEntries, isLoading = true, error } = value ?? {};
  return { contactList: entries, isLoading, error, reload: () => void model?.reload() };
}

export function useRecentRecipientList() {
  const { model, value } = useModel(useCoreSDK().peopleSDK.getRecentRecipientListRM);
  const { entries = noEntries, isLoading = true, error } = value ?? {};
  return { recipientList: entries, isLoading, error, reload: () => void model?.reload() };
}

/** With the scenario "read-write", only the folders that the user may save contacts in. */
export function useContactsFoldersInfo({
  scenario = 'read',
}: {
  scenario?: 'read' | 'read-write';
} = {}) {
  const { peopleSDK } = useCoreSDK();
  const { enableShare = false } = useFeatureSet();
  const getModel = useCallback(() => {
    const folders = peopleSDK.getContactsFoldersRM();
    // The account has one such model, so a load that failed offline would otherwise stick.
    if (folders.value.error) void folders.reload();
    return folders;
  }, [peopleSDK]);
  const { model, value } = useModel(getModel);
  const { dataList: folders = noEntries, isLoading = true, error } = value ?? {};
  const dataList = useMemo(
    () =>
      folders
        .filter(({ accessPermission }) => scenario === 'read' || accessPermission === scenario)
        .map((folder) => ({ ...folder, canShare: folder.canShare && enableShare })),
    [folders, scenario, enableShare],
  );
  return { dataList, isLoading, error, reload: () => void model?.reload() };
}

/** All three are absent while the account has no shared contacts. */
export function useSharedContactApi() {
  const { peopleSDK } = useCoreSDK();
  const isEnabled = useIsOrgSharedContactsEnable();
  return useMemo(() => {
    const api = {
      getRootSharedFolderId: async () =>
        (await peopleSDK.getRootSharedFolder()).applyOnOk(({ id }) => id),
      getSubSharedFolderList: peopleSDK.getSubSharedFolderList,
      getSharedContactFoldersChain: peopleSDK.getSharedContactFoldersChain,
    };
    const offered: Partial<typeof api> = isEnabled ? api : {};
    return offered;
  }, [peopleSDK, isEnabled]);
}
