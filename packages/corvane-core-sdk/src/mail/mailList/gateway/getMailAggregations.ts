import { type EitherResult, ok } from 'corvane-err-utils';
import type {
  AggregationBucket,
  AggregationOption,
  BucketRange,
  SortProperty,
} from 'corvane-request-routes';
import { isLogicalExpression, type QueryExpression } from 'corvane-utils';
import { getUserTimeZone } from '../../../utils/userTimeZone.ts';
import type { ListDeps } from '../core/ListModel.ts';
import type { MailListQueryParams } from '../query/index.ts';
import {
  allPresent,
  convertQueryParamsToKQL,
  ifPresent,
  queryMailListKQL as kql,
} from '../query/kql.ts';
import { searchMails } from './searchMails.ts';

export interface MailAggregationParams {
  query: MailListQueryParams;
  aggregationOption: AggregationOption;
  /** The order of the mails within each group. */
  sortProperty: SortProperty;
}

export interface MailAggregationGroup {
  bucketInfo: { key?: string; label?: string; range?: BucketRange };
  total: number;
  /** Selects the group's mails; pass it to `getQueryMailListRM`. */
  query: string;
  sortProperty: SortProperty;
}

export interface MailAggregations {
  groups: MailAggregationGroup[];
  total?: number;
}

/** Groups the mails of a list by date, size, subject, sender or recipient. */
export async function getMailAggregations(
  deps: ListDeps,
  { query, aggregationOption, sortProperty }: MailAggregationParams,
): Promise<EitherResult<MailAggregations>> {
  const listQuery = convertQueryParamsToKQL(query, getUserTimeZone(deps));
  if (listQuery.isErr()) return listQuery;
  const result = await searchMails(deps, {
    query: kql.buildQueryString(listQuery.value),
    cursor: '',
    size: 1,
    aggregations: [aggregationOption],
    sortProperties: [sortProperty],
  });
  if (result.isErr()) return result;

  const { aggregations = [], total } = result.value;
  const { field } = aggregationOption;
  const buckets = aggregations.find((one) => one.field === field)?.buckets ?? [];
  const listConditions = toConditions(listQuery.value);
  const groups = buckets.map((bucket) => ({
    bucketInfo: { key: bucket.key, label: bucket.label, range: bucket.range },
    total: bucket.count ?? 0,
    query: kql.buildQueryString(allPresent(...listConditions, ...selectBucket(field, bucket))),
    sortProperty,
  }));
  return ok({ groups, total });
}

/** Unwraps an AND, because an empty one cannot be written as an operand. */
function toConditions(query: QueryExpression): QueryExpression[] {
  return isLogicalExpression(query) && query.operator === 'AND' ? query.expressions : [query];
}

function selectBucket(
  field: string,
  { key = '', range }: AggregationBucket,
): (QueryExpression | undefined)[] {
  if (!range) return [{ property: field, operator: 'equal', value: key }];
  const bound = (operator: 'greaterThanOrEqual' | 'lessThan', value: BucketRange['from']) =>
    ifPresent(field === 'date' ? toDate(value) : toSize(value), (parsed) => ({
      property: field,
      operator,
      value: parsed,
    }));
  return [bound('greaterThanOrEqual', range.from), bound('lessThan', range.to)];
}

function toSize(bound: BucketRange['from']): number | undefined {
  return bound === undefined ? undefined : Number(bound);
}

/** A bound beyond the range of dates is an open end. */
function toDate(bound: BucketRange['from']): Date | undefined {
  if (bound === undefined) return undefined;
  const date = new Date(Number.isNaN(Number(bound)) ? bound : Number(bound));
  return Number.isNaN(date.getTime()) ? undefined : date;
}
