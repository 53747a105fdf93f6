import { useCallback, useMemo, useReducer } from 'react';
import { useCoreSDK, useDebouncedValue, useModel } from '#web/hooks/index.ts';
import { usePagedList } from '../data/listHooks.ts';
import { searchDelayMs } from '../data/searchHooks.ts';

const searchedTypes = ['STATIC', 'DEPARTMENT', 'DYNAMIC'] as const;

export function useSearchMailGroupList(keyword: string) {
  const { peopleSDK } = useCoreSDK();
  const searched = useDebouncedValue(keyword, searchDelayMs).trim();
  const { model, value } = useModel(
    useCallback(
      () =>
        searched
          ? peopleSDK.getSearchMailGroupListRM(searched, { types: searchedTypes })
          : undefined,
      [peopleSDK, searched],
    ),
  );
  const loadMore = useCallback(() => void model?.loadMore(), [model]);
  const { entries: dataList = [], isLoading = false, error, hasMore = false } = value ?? {};
  return { dataList, isLoading, error, hasMore, loadMore, isSearching: value !== undefined };
}

/** With `refetch`, a cached group is loaded again. */
export function useMailGroupInfo(address: string | undefined, { refetch = false } = {}) {
  const { peopleSDK } = useCoreSDK();
  // The SDK replaces a model that failed when it is requested again.
  const [attempt, reload] = useReducer((count) => count + 1, 1);
  const getModel = useMemo(
    () =>
      attempt && address ? () => peopleSDK.getMailGroupInfoRM({ address, refetch }) : undefined,
    [peopleSDK, address, refetch, attempt],
  );
  const { model, value } = useModel(getModel);
  const { mailGroupInfo, isLoading = true, error, isVip = false } = value ?? {};
  return { model, mailGroupInfo, isLoading, error, isVip, reload };
}

export function useMailGroupAdminsAndApproversInfo(email: string | undefined) {
  const { peopleSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(
      () => (email ? peopleSDK.getMailGroupAdminsAndApproversInfoRM({ email }) : undefined),
      [peopleSDK, email],
    ),
  );
  return { model, adminsAndApproversInfo: value };
}

export function useMailGroupWhiteList(email: string) {
  const { peopleSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(() => peopleSDK.getMailGroupWhiteListRM(email), [peopleSDK, email]),
  );
  return { model, value };
}

export function useMailGroupMembers(address: string) {
  const { peopleSDK } = useCoreSDK();
  const { entries, paging } = usePagedList(
    useCallback(() => peopleSDK.getMailGroupMembersRM({ address }), [peopleSDK, address]),
  );
  return { members: entries, ...paging };
}

export function useMailGroupMembersSearch({
  mailGroupEmail: mailGroupDisplayEmail,
  searchKeyword: keyword,
}: {
  mailGroupEmail: string;
  searchKeyword: string;
}) {
  const { peopleSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(
      () =>
        keyword
          ? peopleSDK.getMailGroupMembersSearchRM({ mailGroupDisplayEmail, keyword })
          : undefined,
      [peopleSDK, mailGroupDisplayEmail, keyword],
    ),
  );
  return value && { ...value, reload: () => void model?.reload() };
}
