/*
 * Chooses how the mail list is arranged: sorting comes first and means 'grouped', and only a plain
 * folder without pages can become 'fast-grouped'.
 */
import type { MailListQueryParams } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';

export type ListMode = 'regular' | 'grouped' | 'fast-grouped';

export function chooseListMode(list: {
  query: MailListQueryParams;
  isSorted: boolean;
  isPaginationMode: boolean;
  /** The switch for the kind of item that the list shows. */
  groupsByDate: boolean | undefined;
}): ListMode {
  if (list.isSorted) return 'grouped';
  const { folderId } = list.query;
  // Counts keys, not values: a query with folderId and an undefined hasRead has two, and is not
  // plain.
  const isPlainFolder =
    Object.keys(list.query).length === 1 && folderId && folderId !== SystemFolderIds.draft;
  return isPlainFolder && !list.isPaginationMode && list.groupsByDate ? 'fast-grouped' : 'regular';
}
