/*
 * Counts mails or attachments in buckets, either by given ranges or by the values of a field.
 * `aggregationOption` checks the request and fills in defaults, and its `field` decides which of
 * the two ways `aggregate` takes. Ranges cost one count query each, while terms come from a single
 * grouped query and are sorted here. Both arrive in ascending order and are then reversed if
 * wanted and cut to the size.
 */
import type { Aggregation, AggregationBucket } from 'corvane-request-routes';
import { z } from 'zod';
import { allOf, condition } from '../mailbox/Condition.ts';
import type { MailQuery } from '../mailbox/mailQuery.ts';
import type { MailSearch, RowKind, TermCount } from './MailSearch.ts';
import { invalidQuery } from './parseKql.ts';

/**
 * A bound that is left out leaves that end of the range open.
 */
const bound = z.union([z.string(), z.number()]).optional();
const bucketLimit = z.number().int().min(0);

const rangeAggregation = z.object({
  field: z.enum(['date', 'size']),
  size: bucketLimit,
  bucketDefinition: z.object({
    isDescending: z.boolean().default(false),
    ranges: z.array(z.object({ from: bound, to: bound })).max(500),
  }),
});

/**
 * Without a `bucketDefinition` the largest counts come first. If one is given, its own defaults
 * apply instead: by key, ascending.
 */
const termAggregation = z.object({
  field: z.enum(['subject', 'fromEmail', 'toEmail', 'folderId']),
  size: bucketLimit,
  bucketDefinition: z
    .object({
      isDescending: z.boolean().default(false),
      sortBy: z.enum(['keyAsString', 'labelAsString', 'count']).default('keyAsString'),
    })
    .default({ isDescending: true, sortBy: 'count' }),
});

export const aggregationOption = z.discriminatedUnion('field', [rangeAggregation, termAggregation]);

/**
 * Compares digits by their value, so "Report 9" comes before "Report 10".
 */
const collator = new Intl.Collator('en', { numeric: true });

const termOrders: Record<string, (first: TermCount, second: TermCount) => number> = {
  keyAsString: (first, second) => collator.compare(first.key, second.key),
  // An empty label gives way to the key.
  labelAsString: (first, second) =>
    collator.compare(first.label || first.key, second.label || second.key),
  count: (first, second) => first.count - second.count,
};

/** Counts the rows of a query by one field. Empty ranges are returned too. */
export function aggregate(
  search: MailSearch,
  kind: RowKind,
  query: MailQuery,
  option: z.output<typeof aggregationOption>,
): Aggregation {
  const buckets: AggregationBucket[] = isRangeOption(option)
    ? countRanges(search, kind, query, option)
    : search
        .countByTerm(kind, query, option.field)
        .sort(termOrders[option.bucketDefinition.sortBy]);
  // The reversal must come before the cut, or the wrong end of the list would be kept.
  if (option.bucketDefinition.isDescending) buckets.reverse();
  // A size of 0 means no limit, because it becomes `undefined` for `slice`.
  return { field: option.field, buckets: buckets.slice(0, option.size || undefined) };
}

function isRangeOption(
  option: z.output<typeof aggregationOption>,
): option is z.output<typeof rangeAggregation> {
  return option.field === 'date' || option.field === 'size';
}

function countRanges(
  search: MailSearch,
  kind: RowKind,
  query: MailQuery,
  { field, bucketDefinition }: z.output<typeof rangeAggregation>,
): AggregationBucket[] {
  return bucketDefinition.ranges
    .map((range) => ({
      range,
      from: toNumber(range.from ?? Number.MIN_SAFE_INTEGER),
      to: toNumber(range.to ?? Number.MAX_SAFE_INTEGER),
    }))
    .sort((first, second) => first.from - second.from)
    .map(({ range, from, to }) => {
      // The upper bound is exclusive, so a size of 100 falls into 100-200 and not into 0-100.
      // `field` can stand in the SQL text because the schema admits just two column names.
      const inRange = condition(`${field} >= ? AND ${field} < ?`, from, to);
      // The query's own condition is kept beside the range, as the spread below would otherwise
      // replace it.
      const where = allOf(query.where ? [query.where, inRange] : [inRange]);
      // Built from the bounds as they were sent: a range with only `to: 100` gets the key "*-100".
      const key = `${range.from ?? '*'}-${range.to ?? '*'}`;
      return { key, range, count: search.count(kind, { ...query, where }) };
    });
}

/** Reads a number, a numeric string or an ISO date. */
export function toNumber(value: string | number): number {
  // The number is tried first, so "2024" is the number 2024, while "2024-05-01" becomes the
  // milliseconds of that day's start in UTC.
  const parsed = Number.isNaN(Number(value)) ? Date.parse(String(value)) : Number(value);
  if (Number.isNaN(parsed)) throw invalidQuery(`${value} is neither a number nor a date.`);
  return parsed;
}
