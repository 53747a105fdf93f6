/*
 * Connects a query and a sort value to createSortedGroups and lets useGroupSource run the result.
 * The group definition is built inside the callback, so it always belongs to the same sort value,
 * day and time zone as the source that uses it.
 */
import type { MailListQueryParams } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { type MainTimeZone, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { SortValue } from '../sortOptions.ts';
import { createSortedGroups } from './createSortedGroups.ts';
import { getGroupDefinition } from './groupDefinitions.ts';
import { useGroupSource } from './groupSource.ts';
import { useMailListDayStart } from './useFastDateGroups.ts';

/** The mails of a query, grouped by the sort field. Without a sort value, nothing is requested. */
export function useGroupedMailList({
  query,
  sortValue,
  pageSize,
  timeZone,
}: {
  /**
   * Compared by identity: a new object with equal content disposes the source and loads everything
   * again.
   */
  query: MailListQueryParams;
  sortValue: SortValue | undefined;
  pageSize: number;
  timeZone: MainTimeZone;
}) {
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  // For other sort fields the day start is 0, so midnight does not restart their groups.
  const dayStart = useMailListDayStart(timeZone, sortValue?.sortByValue === 'date');
  return useGroupSource(
    useCallback(
      () =>
        sortValue &&
        createSortedGroups(
          sdk,
          query,
          getGroupDefinition(sortValue, { dayStart, timeZone, t }),
          pageSize,
        ),
      [sdk, query, sortValue, dayStart, timeZone, t, pageSize],
    ),
  );
}
