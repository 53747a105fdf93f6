import type { PeopleSDK } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { useCoreSDK, useDebouncedValue, useModel } from '#web/hooks/index.ts';
import { usePagedList } from './listHooks.ts';

export const searchDelayMs = 300;

function useKeywordSearch(search: PeopleSDK['getSearchPersonalContactRm'], keyword: string) {
  const { model, value } = useModel(
    useCallback(() => (keyword ? search(keyword) : undefined), [search, keyword]),
  );
  const { entries: dataList = [], isLoading = true, error } = value ?? {};
  return { dataList, isLoading, error, reload: () => void model?.reload() };
}

export function useSearchDirectoryAccountList(keyword: string) {
  const settled = useDebouncedValue(keyword, searchDelayMs);
  const isBlank = settled.trim() === '';
  const { getDirectoryAccountListRM } = useCoreSDK().peopleSDK;
  const found = useKeywordSearch(getDirectoryAccountListRM, isBlank ? '' : settled);
  return { ...found, isLoading: found.isLoading && !isBlank };
}

export function useSearchPersonalContact(keyword: string) {
  return useKeywordSearch(useCoreSDK().peopleSDK.getSearchPersonalContactRm, keyword);
}

export function useSearchSharedContactList(keyword: string) {
  const { peopleSDK } = useCoreSDK();
  const { entries, paging } = usePagedList(
    useCallback(() => peopleSDK.searchSharedContactListRM(keyword), [peopleSDK, keyword]),
  );
  return { dataList: entries, ...paging };
}

export function useSearchPeopleList({
  keyword,
  enableDirectory = false,
  enablePersonalContact = false,
  enableMailGroup = false,
}: {
  keyword: string;
  enableDirectory?: boolean;
  enablePersonalContact?: boolean;
  enableMailGroup?: boolean;
}) {
  const { peopleSDK } = useCoreSDK();
  const getModel = useCallback(() => {
    const searchPeopleTypeList = [
      enableDirectory && ('directory' as const),
      enablePersonalContact && ('personalContact' as const),
      enableMailGroup && ('mailGroup' as const),
    ].filter((type) => type !== false);
    if (!keyword || searchPeopleTypeList.length === 0) return undefined;
    return peopleSDK.getSearchPeopleRM({ keyword, searchPeopleTypeList });
  }, [peopleSDK, keyword, enableDirectory, enablePersonalContact, enableMailGroup]);
  const { searchResult, isLoading: loading = false, error } = useModel(getModel).value ?? {};
  return { loading, error, directory: [], personalContact: [], mailGroup: [], ...searchResult };
}
