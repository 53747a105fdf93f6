/*
 * Renames the attachment and read buckets of a search response and turns their numeric flags into
 * booleans, passing the other fields on unchanged.
 */
import { NumericBoolean } from 'corvane-interface';
import type { FilterBucket, SearchResultFilter } from 'corvane-request-routes';

export interface SearchResultFilterData extends Omit<SearchResultFilter, 'hasAttach' | 'read'> {
  hasAttachment?: FilterBucket<boolean>[];
  hasRead?: FilterBucket<boolean>[];
}

export function transformSearchResultFilterToData({
  hasAttach,
  read,
  ...rest
}: SearchResultFilter): SearchResultFilterData {
  return { ...rest, hasAttachment: toBooleanBuckets(hasAttach), hasRead: toBooleanBuckets(read) };
}

/**
 * A missing list stays undefined and does not become empty. Values other than True become false.
 */
function toBooleanBuckets(buckets: FilterBucket<NumericBoolean>[] | undefined) {
  return buckets?.map(({ count, value }) => ({ count, value: value === NumericBoolean.True }));
}
