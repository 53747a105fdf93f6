/*
 * Describes, for each sort field, what to ask of the aggregation and how to turn its answer into
 * labelled groups. Date and size use fixed ranges, which set the order of the groups themselves.
 * Subject and addresses use the terms found in the mails, in the order of the answer.
 * `getGroupDefinition` picks the builder, and the result carries its own converter, so the code
 * that uses it needs no knowledge of the field.
 */
import type { MailAggregationGroup, MailAggregationParams } from 'corvane-core-sdk';
import type { TFunction } from 'i18next';
import type { MainTimeZone } from '#web/hooks/index.ts';
import type { SortField, SortOrder, SortValue } from '../sortOptions.ts';
import {
  getMailListDateRangeList,
  getTimeRangeDescription,
  MonthRangeCount,
} from './dateRanges.ts';

/** The most senders or subjects that a sorted list has; it says so at its end. */
const MAX_GROUP_SIZE = 10_000;
const OneKB = 1024;
const OneMB = 1024 * OneKB;

type SortProperty = MailAggregationParams['sortProperty'];

/**
 * `key` identifies the group across reloads, while `queryKql` and `sortProperties` are what its
 * mails are later requested with.
 */
export interface GroupInfo {
  key: string;
  label: string;
  total: number;
  queryKql: string;
  sortProperties: SortProperty[];
}

/** How the service is asked for the groups of one sort field, and how they are labelled. */
export interface GroupDefinition extends Omit<MailAggregationParams, 'query'> {
  convertSdkGroupsToGroupInfo: (groups: readonly MailAggregationGroup[]) => GroupInfo[];
  /** There may be more groups than this. */
  maxGroupCount?: number;
}

type Options = { order: SortOrder; dayStart: number; timeZone: MainTimeZone; t: TFunction };

/**
 * Largest first. Each lower bound is the upper bound of the next entry, so a changed bound must be
 * changed in both.
 */
const sizeBounds = [
  [5 * OneMB, Number.MAX_SAFE_INTEGER, '>=5MB'],
  [OneMB, 5 * OneMB, '1-5MB'],
  [500 * OneKB, OneMB, '500KB-1MB'],
  [100 * OneKB, 500 * OneKB, '100KB-500KB'],
  [25 * OneKB, 100 * OneKB, '25KB-100KB'],
  [0, 25 * OneKB, '<25KB'],
] as const;

export function getMailSizeRange(order: SortOrder) {
  // `map` makes a new array, so the `reverse` below does not touch the shared constant.
  const ranges = sizeBounds.map(([from, to, sizeDesc]) => ({
    from: String(from),
    to: String(to),
    labelHint: sizeDesc,
    sizeDesc,
  }));
  return order === 'asc' ? ranges.reverse() : ranges;
}

function getSizeRangeLabel(
  { labelHint, sizeDesc }: ReturnType<typeof getMailSizeRange>[number],
  t: TFunction,
): string {
  return t(`mail.list.size.${labelHint}`, { defaultValue: sizeDesc });
}

function toGroupInfo(group: MailAggregationGroup, key: string, label: string): GroupInfo {
  const { total, query, sortProperty } = group;
  return { key, label, total, queryKql: query, sortProperties: [sortProperty] };
}

function defineRangeGroups<Range extends { from: string; to: string }>(
  field: SortField,
  order: SortOrder,
  ranges: readonly Range[],
  getLabel: (range: Range) => string,
): GroupDefinition {
  // The buckets are always asked for in one direction, because the converter takes their order
  // from `ranges`. The sort order here applies to the mails within a group.
  return {
    aggregationOption: {
      field,
      size: ranges.length,
      bucketDefinition: {
        isDescending: false,
        ranges: ranges.map(({ from, to }) => ({ from, to })),
      },
    },
    sortProperty: { field, isDescending: order === 'desc' },
    convertSdkGroupsToGroupInfo: (groups) =>
      ranges.flatMap((range) => {
        // Matches by the lower bound, which is also the group's key, so no two ranges may share
        // one and the answer must return it unchanged.
        const group = groups.find(({ bucketInfo }) => bucketInfo.range?.from === range.from);
        // A range without an answer or with a total of 0 yields an empty array, which `flatMap`
        // drops.
        return group?.total ? toGroupInfo(group, range.from, getLabel(range)) : [];
      }),
  };
}

function defineTermGroups(field: SortField, order: SortOrder): GroupDefinition {
  // Addresses are sorted by their label and subjects by the key itself.
  const isAddress = field !== 'subject';
  // The chosen order applies to the groups. Within each of them the newest mail comes first either
  // way.
  return {
    aggregationOption: {
      field,
      size: MAX_GROUP_SIZE,
      bucketDefinition: {
        isDescending: order === 'desc',
        sortBy: isAddress ? 'labelAsString' : 'keyAsString',
      },
    },
    sortProperty: { field: 'date', isDescending: true },
    maxGroupCount: MAX_GROUP_SIZE,
    convertSdkGroupsToGroupInfo: (groups) =>
      groups.map((group) => {
        const { key = '', label } = group.bucketInfo;
        // A label "Ann" with the key K is shown as "Ann <K>". Without a label the key stands
        // alone.
        return toGroupInfo(group, key, isAddress && label ? `${label} <${key}>` : key);
      }),
  };
}

function getDateSortConfig({ order, dayStart, timeZone, t }: Options) {
  const ranges = getMailListDateRangeList({
    startTimeStamp: dayStart,
    safeTimeZone: timeZone,
    weekStart: timeZone.startDayOfWeek,
    order,
    monthRangeCount: MonthRangeCount,
  });
  // The end of a range is not needed for its label: the start and the hint decide it.
  return defineRangeGroups('date', order, ranges, ({ from, labelHint }) =>
    getTimeRangeDescription(from, labelHint, timeZone, t),
  );
}

const getSizeSortConfig = ({ order, t }: Options) =>
  defineRangeGroups('size', order, getMailSizeRange(order), (range) => getSizeRangeLabel(range, t));
const getSubjectSortConfig = ({ order }: Options) => defineTermGroups('subject', order);
const getFromSortConfig = ({ order }: Options) => defineTermGroups('fromEmail', order);
const getToSortConfig = ({ order }: Options) => defineTermGroups('toEmail', order);

const definitions = {
  date: getDateSortConfig,
  size: getSizeSortConfig,
  subject: getSubjectSortConfig,
  fromEmail: getFromSortConfig,
  toEmail: getToSortConfig,
};

/** `dayStart` is the start of today, which only groups by date need. */
export function getGroupDefinition(
  { sortByValue, sortOrderValue: order }: SortValue,
  options: Omit<Options, 'order'>,
) {
  // The entry is called without a check, so each sort value needs one in `definitions`.
  return definitions[sortByValue]({ order, ...options });
}
