import type { MailListQueryParams } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import type { TFunction } from 'i18next';

const alphabetical = [
  { sortOrderValue: 'asc', sortOrderLabelI18nKey: 'mail.list.sort.order.az' },
  { sortOrderValue: 'desc', sortOrderLabelI18nKey: 'mail.list.sort.order.za' },
] as const;

export const MailListSortConfig = [
  {
    sortByValue: 'date',
    sortByLabelI18nKey: 'mail.list.sort.date',
    sortByLabelShortI18nKey: 'mail.list.sort.date.short',
    sortOrderOptions: [
      { sortOrderValue: 'desc', sortOrderLabelI18nKey: 'mail.list.sort.order.newest' },
      { sortOrderValue: 'asc', sortOrderLabelI18nKey: 'mail.list.sort.order.oldest' },
    ],
  },
  {
    sortByValue: 'fromEmail',
    sortByLabelI18nKey: 'mail.list.sort.from',
    sortByLabelShortI18nKey: 'mail.list.sort.from.short',
    sortOrderOptions: alphabetical,
  },
  {
    sortByValue: 'toEmail',
    sortByLabelI18nKey: 'mail.list.sort.to',
    sortByLabelShortI18nKey: 'mail.list.sort.to.short',
    sortOrderOptions: alphabetical,
  },
  {
    sortByValue: 'subject',
    sortByLabelI18nKey: 'mail.list.sort.subject',
    sortByLabelShortI18nKey: 'mail.list.sort.subject.short',
    sortOrderOptions: alphabetical,
  },
  {
    sortByValue: 'size',
    sortByLabelI18nKey: 'mail.list.sort.size',
    sortByLabelShortI18nKey: 'mail.list.sort.size.short',
    sortOrderOptions: [
      { sortOrderValue: 'desc', sortOrderLabelI18nKey: 'mail.list.sort.order.largest' },
      { sortOrderValue: 'asc', sortOrderLabelI18nKey: 'mail.list.sort.order.smallest' },
    ],
  },
] as const;

export type SortField = (typeof MailListSortConfig)[number]['sortByValue'];
export type SortOrder = 'asc' | 'desc';
export type SortValue = { sortByValue: SortField; sortOrderValue: SortOrder };

/** As the URL has it. */
export type UncheckedSortValue = { sortByValue?: string; sortOrderValue?: string };

export interface SortOption {
  sortByValue: SortField;
  sortByLabel: string;
  sortByLabelShort: string;
  sortOrderOptions: { sortOrderValue: SortOrder; sortOrderLabel: string }[];
}

export interface SortConfig {
  sortOptions: SortOption[];
  sortValue: SortValue | undefined;
  /** Without a value, the list returns to its default order. */
  onSortChange: (value: SortValue | undefined) => void;
  /** Whether the menu shows "newest first" as chosen while no sort is set. */
  dateDescIsDefault: boolean;
}

export function isSortValue(value: UncheckedSortValue | undefined): value is SortValue {
  const row = MailListSortConfig.find(({ sortByValue }) => sortByValue === value?.sortByValue);
  return Boolean(row?.sortOrderOptions.some((one) => one.sortOrderValue === value?.sortOrderValue));
}

export function isOutgoingFolder(folderId: string | undefined): boolean {
  return folderId === SystemFolderIds.draft || folderId === SystemFolderIds.sentitems;
}

export function isValidSortByValue(field: string, { folderId }: MailListQueryParams): boolean {
  if (field === 'fromEmail') return !isOutgoingFolder(folderId);
  return field !== 'toEmail' || isOutgoingFolder(folderId);
}

export function getSortConfig(
  query: MailListQueryParams,
  value: UncheckedSortValue | undefined,
  onSortChange: SortConfig['onSortChange'] = () => undefined,
  t: TFunction,
): SortConfig {
  const rows = MailListSortConfig.filter((row) => isValidSortByValue(row.sortByValue, query));
  return {
    sortOptions: rows.map((row) => ({
      sortByValue: row.sortByValue,
      sortByLabel: t(row.sortByLabelI18nKey),
      sortByLabelShort: t(row.sortByLabelShortI18nKey),
      sortOrderOptions: row.sortOrderOptions.map(({ sortOrderValue, sortOrderLabelI18nKey }) => ({
        sortOrderValue,
        sortOrderLabel: t(sortOrderLabelI18nKey),
      })),
    })),
    sortValue:
      isSortValue(value) && isValidSortByValue(value.sortByValue, query) ? value : undefined,
    onSortChange,
    dateDescIsDefault: false,
  };
}
