/*
 * Prepares search results for display: sums facet counts into the buckets of the filter, and
 * highlights the keyword in summaries.
 */
import { NumericBoolean } from 'corvane-interface';
import type { FilterBucket, SearchResultFilter } from 'corvane-request-routes';
import { personToProfile } from 'corvane-spec';
import { encode } from 'html-entities';
import type { FacetCount } from '../search/MailSearch.ts';

const maxSenderBuckets = 20;

export function toSearchResultFilter(facets: FacetCount[]): SearchResultFilter {
  // If an address occurs with several names, the last one in the facets wins.
  const names = new Map(facets.map(({ fromEmail, fromName }) => [fromEmail, fromName]));
  const toFlag = (value: number) => (value ? NumericBoolean.True : NumericBoolean.False);
  return {
    from: sumBy(facets, ({ fromEmail }) => fromEmail)
      .slice(0, maxSenderBuckets)
      .map(({ value: email, count }) => ({
        value: personToProfile({ email, name: names.get(email) ?? '' }),
        count,
      })),
    folder: sumBy(facets, ({ folderId }) => folderId),
    hasAttach: sumBy(facets, ({ hasAttachments }) => toFlag(hasAttachments)),
    read: sumBy(facets, ({ isRead }) => toFlag(isRead)),
  };
}

/** HTML-encodes a summary and wraps each occurrence of the keyword in the highlight markup. */
export function markKeyword(summary: string, keyword: string): string {
  // Special characters are escaped so that the keyword matches literally. The capture group makes
  // split keep the matches, at the odd indexes: "A cat" with "CAT" gives "A ", "cat" and "".
  // Encoding follows the split, so a keyword like "amp" can't match inside an entity.
  const pattern = new RegExp(`(${keyword.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')})`, 'i');
  return summary
    .split(pattern)
    .map((part, index) => (index % 2 ? `<span class="mark">${encode(part)}</span>` : encode(part)))
    .join('');
}

function sumBy<Value>(
  facets: FacetCount[],
  getValue: (facet: FacetCount) => Value,
): FilterBucket<Value>[] {
  // The largest bucket comes first, which is why cutting the senders' list keeps the most frequent
  // ones.
  return [...Map.groupBy(facets, getValue)]
    .map(([value, group]) => ({ value, count: group.reduce((sum, { count }) => sum + count, 0) }))
    .sort((first, second) => second.count - first.count);
}
