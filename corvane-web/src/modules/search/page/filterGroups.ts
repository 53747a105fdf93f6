import type { SearchResultFilterData } from 'corvane-core-sdk';
import type { TFunction } from 'i18next';
import { useMemo } from 'react';
import type { SearchParams, SearchType } from '../tab/searchTabState.ts';

export type FilterData = SearchResultFilterData;

export type SearchNavigationFiltersKey = 'FromIds' | 'FolderIds' | 'IsWithAttachment' | 'IsRead';

export interface FilterOption {
  value: string;
  count: number;
  /** Absent where the value has a name of its own: a known folder, or a state. */
  label?: string;
}

export interface FilterGroup {
  key: SearchNavigationFiltersKey;
  title: string;
  isChecked: () => boolean;
  options: FilterOption[];
}

const senderAndFolder = [
  { key: 'FromIds', titleI18nKey: 'search.filter.from' },
  { key: 'FolderIds', titleI18nKey: 'search.filter.folder' },
] as const;

const FILTER_GROUP_DEFINITIONS = {
  mail: [
    ...senderAndFolder,
    { key: 'IsWithAttachment', titleI18nKey: 'search.filter.attachment' },
    { key: 'IsRead', titleI18nKey: 'search.filter.read' },
  ],
  attachment: senderAndFolder,
} as const;

export function buildFilterGroupConfigForKey(
  key: SearchNavigationFiltersKey,
  title: string,
  data: FilterData | undefined,
  params: SearchParams,
): FilterGroup {
  const toGroup = (options: FilterOption[] = [], isApplied: boolean) => ({
    key,
    title,
    options,
    isChecked: () => options.length === 1 && isApplied,
  });
  if (key === 'FromIds') {
    const senders = data?.from?.map(({ value: { email, displayName, displayEmail }, count }) => ({
      value: email,
      label: displayName || displayEmail,
      count,
    }));
    return toGroup(senders, Boolean(params.fromEmailAddrList));
  }
  if (key === 'FolderIds') {
    const folders = data?.folder?.map(({ value, name, count }) => ({ value, label: name, count }));
    return toGroup(folders, Boolean(params.folderId));
  }
  const field = key === 'IsRead' ? 'hasRead' : 'hasAttachment';
  const buckets = data?.[field];
  return toGroup(
    buckets?.map(({ value, count }) => ({ value: String(value), count })),
    params[field] === buckets?.[0]?.value,
  );
}

export function useFilterGroupConfigs(
  searchType: SearchType,
  data: FilterData | undefined,
  params: SearchParams,
  t: TFunction,
): FilterGroup[] {
  return useMemo(
    () =>
      FILTER_GROUP_DEFINITIONS[searchType].map(({ key, titleI18nKey }) =>
        buildFilterGroupConfigForKey(key, t(titleI18nKey), data, params),
      ),
    [searchType, data, params, t],
  );
}

/** What choosing an option changes in a search. Without a value, the group is cleared. */
export function toFilterParams(key: SearchNavigationFiltersKey, value?: string): SearchParams {
  if (key === 'FolderIds') return { folderId: value };
  if (key === 'FromIds') return { fromEmailAddrList: value === undefined ? undefined : [value] };
  const isTrue = value === undefined ? undefined : value === 'true';
  return key === 'IsRead' ? { hasRead: isTrue } : { hasAttachment: isTrue };
}
