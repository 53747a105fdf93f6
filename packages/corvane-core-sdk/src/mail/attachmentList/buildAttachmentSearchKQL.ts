import type { QueryExpression } from 'corvane-utils';
import { getStaticRangeDays } from '../mailList/query/dateRange.ts';
import {
  isMailListQueryDateStaticRange,
  type MailListQueryDateRange,
  type MailListQueryParams,
  type MailSearchField,
} from '../mailList/query/index.ts';
import { allPresent, anyOf, ifPresent, queryMailListKQL as kql } from '../mailList/query/kql.ts';

export type AttachmentFilterParams = Pick<
  MailListQueryParams,
  'fromEmailAddrList' | 'toEmailAddrList' | 'chatEmailAddrList' | 'folderId' | 'dateRange'
>;

const dayMs = 86_400_000;

/** Searches file names, unless the field list names only subjects. */
export function buildAttachmentSearchKQL(
  keyword: string,
  searchFieldList: readonly MailSearchField[] = [],
  filterParams: AttachmentFilterParams = {},
): string {
  const { folderId, dateRange } = filterParams;
  const isFrom = (email: string) => kql.equal('fromEmail', email);
  const isTo = (email: string) => kql.equal('toEmail', email);
  const searchesSubjects = searchFieldList.includes('Subject');
  const properties: ('attachname' | 'subject')[] = [];
  if (!searchesSubjects || searchFieldList.includes('MailAttachment'))
    properties.push('attachname');
  if (searchesSubjects) properties.push('subject');
  return kql.buildQueryString(
    allPresent(
      anyOf(properties, (property) => kql.contain(property, keyword)),
      anyOf(filterParams.fromEmailAddrList, isFrom),
      anyOf(filterParams.toEmailAddrList, isTo),
      anyOf(filterParams.chatEmailAddrList, (email) => kql.or(isFrom(email), isTo(email))),
      ifPresent(folderId || undefined, (id) => kql.equal('folderId', id)),
      dateRange && buildDateRangeKQL(dateRange),
    ),
  );
}

/** Relative ranges are spans of 24 hours up to now; custom ones are days in the page's own zone. */
export function buildDateRangeKQL(range: MailListQueryDateRange): QueryExpression | undefined {
  if (typeof range === 'string') {
    if (!isMailListQueryDateStaticRange(range)) return undefined;
    const now = Date.now();
    return kql.and(
      kql.greaterThanOrEqual('date', new Date(now - getStaticRangeDays(range) * dayMs)),
      kql.lessThanOrEqual('date', new Date(now)),
    );
  }
  const { start, end } = range;
  return kql.and(
    kql.greaterThanOrEqual('date', new Date(start.y, start.m - 1, start.d)),
    kql.lessThan('date', new Date(end.y, end.m - 1, end.d + 1)),
  );
}
