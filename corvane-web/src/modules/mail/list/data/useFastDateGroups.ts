/*
 * Builds the date ranges of a folder's list and hands them to createDateGroups, which loads them
 * through either the SDK's message model or its conversation model. Both hooks take the same path:
 * the ranges are computed inside the callback that useGroupSource runs, so a changed folder,
 * order, day or time zone disposes the old source and starts another. The mail variant also
 * supplies counts per group; the conversation variant has none.
 */
import type { MailSDK } from 'corvane-core-sdk';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import { useCallback, useEffect, useReducer } from 'react';
import { type MainTimeZone, useCoreSDK, useDayChange } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { SortOrder } from '../sortOptions.ts';
import { createDateGroups, type FastDateGroup } from './createDateGroups.ts';
import {
  getMailListDateRangeList,
  getTimeRangeDescription,
  MonthRangeCount,
} from './dateRanges.ts';
import { GroupedMailListPageSize, type GroupSource, useGroupSource } from './groupSource.ts';
import { getReceivedTime, messageToRow, sessionToRow } from './listItems.ts';

/** The start of today in the zone. An active list re-renders at midnight. */
export function useMailListDayStart(timeZone: SafeTimeZoneInfo, isActive: boolean): number {
  const { onDayChange } = useDayChange();
  // The count itself is never read. Raising it forces a render, and that render reads the clock
  // again.
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  useEffect(() => (isActive ? onDayChange(rerender) : undefined), [onDayChange, isActive]);
  // An inactive list gets the constant 0, so a callback that depends on the day start keeps its
  // identity from one day to the next.
  return isActive ? dayjs.safeTz(Date.now(), timeZone).startOf('day').valueOf() : 0;
}

interface FastListOptions {
  folderId: string | undefined;
  order: SortOrder;
  dayStart: number;
  timeZone: MainTimeZone;
  skip: boolean;
}

type CreateSource = (
  mailSDK: MailSDK,
  list: { folderId: string; order: SortOrder; ranges: FastDateGroup[] },
) => GroupSource;

function useFastDateGroups(createSource: CreateSource, options: FastListOptions) {
  const { folderId, order, dayStart, timeZone, skip } = options;
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  return useGroupSource(
    useCallback(() => {
      // With no source, useGroupSource stays at its loading state with an empty group list, so a
      // skipped hook still returns a usable state.
      if (skip || !folderId) return undefined;
      // The range's start string doubles as the group's key, while the parsed times are
      // milliseconds. The key therefore stays the same across rebuilds as long as the range starts
      // at the same moment and is written the same way.
      const ranges = getMailListDateRangeList({
        startTimeStamp: dayStart,
        safeTimeZone: timeZone,
        weekStart: timeZone.startDayOfWeek,
        order,
        monthRangeCount: MonthRangeCount,
      }).map(({ from, to, labelHint }) => ({
        key: from,
        label: getTimeRangeDescription(from, labelHint, timeZone, t),
        startTime: Date.parse(from),
        endTime: Date.parse(to),
      }));
      return createSource(mailSDK, { folderId, order, ranges });
    }, [createSource, mailSDK, folderId, order, dayStart, timeZone, skip, t]),
  );
}

const toListParams = (folderId: string, order: SortOrder) => ({
  folderId,
  pageSize: GroupedMailListPageSize,
  isAscending: order === 'asc',
});

const createMailGroups: CreateSource = (mailSDK, { folderId, order, ranges }) =>
  createDateGroups({
    ranges,
    order,
    // The window is spread last, so its fields win over the folder's parameters of the same name.
    connect: (window) =>
      mailSDK.getListFolderMessagesRM({ ...toListParams(folderId, order), ...window }),
    kind: { getRecords: (value) => value.mailList, getTime: getReceivedTime, toItem: messageToRow },
    async countByGroupKey() {
      // The start is passed on as the key string itself, not rebuilt from the time, because the
      // counts are matched to the groups by that string below.
      const bounds = ranges.map(({ key, endTime }) => ({
        from: key,
        to: new Date(endTime).toISOString(),
      }));
      const result = await mailSDK.getMailAggregations({
        query: { folderId },
        aggregationOption: {
          field: 'date',
          size: 0,
          bucketDefinition: { isDescending: false, ranges: bounds },
        },
        sortProperty: { field: 'date', isDescending: order === 'desc' },
      });
      // Without the counts, the headers just stay as they are.
      if (result.isErr()) return undefined;
      const { groups } = result.value;
      // A count reaches its group when the returned range start equals the key character for
      // character. A bucket without a range ends up under the text "undefined", which is no
      // group's key.
      return new Map(groups.map(({ bucketInfo, total }) => [`${bucketInfo.range?.from}`, total]));
    },
  });

const createSessionGroups: CreateSource = (mailSDK, { folderId, order, ranges }) =>
  createDateGroups({
    ranges,
    order,
    connect: (window) =>
      mailSDK.getListConversationsRM({ ...toListParams(folderId, order), ...window }),
    kind: {
      getRecords: (value) => value.sessionList,
      getTime: (session) => session.timestamp,
      toItem: sessionToRow,
    },
  });

export function useFastSortByDateGroupedMailList(options: FastListOptions) {
  return useFastDateGroups(createMailGroups, options);
}

export function useFastSortByDateGroupedSessionList(options: FastListOptions) {
  return useFastDateGroups(createSessionGroups, options);
}
