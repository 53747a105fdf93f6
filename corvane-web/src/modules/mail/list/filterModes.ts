/*
 * Maps each list filter to the query fields that it sets and to the key of its label, and applies
 * a filter to a query. `shouldModeEnable` compares the fields in the table with those of the
 * query, and the two are merged only if they don't clash.
 */
import type { MailListQueryParams } from 'corvane-core-sdk';
import { SystemFlagIds } from 'corvane-core-sdk/constants';
import { MailListFilterMode } from 'corvane-interface';

export const MailListFilterConfig = {
  all: { extraParams: {}, labelKey: 'mail.list.filter.all' },
  unread: { extraParams: { hasRead: false }, labelKey: 'mail.list.filter.unread' },
  read: { extraParams: { hasRead: true }, labelKey: 'mail.list.filter.read' },
  follow_up: {
    extraParams: { flagId: SystemFlagIds.followUp },
    labelKey: 'mail.list.filter.followUp',
  },
  completed: {
    extraParams: { flagId: SystemFlagIds.complete },
    labelKey: 'mail.list.filter.completed',
  },
  with_attachment: {
    extraParams: { hasAttachment: true },
    labelKey: 'mail.list.filter.withAttachment',
  },
} as const satisfies Record<
  MailListFilterMode,
  { extraParams: MailListQueryParams; labelKey: string }
>;

export function isMailListFilterMode(value: unknown): value is MailListFilterMode {
  return Object.values<unknown>(MailListFilterMode).includes(value);
}

/** A filter is unavailable when it would set a field that the query already fixes. */
export function shouldModeEnable(mode: MailListFilterMode, query: MailListQueryParams): boolean {
  const { extraParams } = MailListFilterConfig[mode];
  // Null and undefined count as unset, but false doesn't: a query with `hasRead: false` rules out
  // both `unread` and `read`. `all` sets no field, so it fits every query.
  return !Object.entries(query).some(([key, value]) => value != null && key in extraParams);
}

export function getMailListQueryParamsByFilterMode(
  mode: MailListFilterMode,
  query: MailListQueryParams,
): MailListQueryParams {
  // The filter's fields come last in the merge, so they replace a null or undefined in the query.
  if (shouldModeEnable(mode, query)) return { ...query, ...MailListFilterConfig[mode].extraParams };
  console.error(`Invalid mode(${mode}) for query(${JSON.stringify(query)}).`);
  return query;
}
