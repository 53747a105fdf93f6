import type { Aggregation, RequestClient, SearchResultFilter } from 'corvane-request-routes';
import { personToProfile } from 'corvane-spec';

export type AttachmentFilterData = Pick<SearchResultFilter, 'from' | 'folder'>;

/** Turns the sender and folder buckets of an attachment search into filter options. */
export async function transformAttachmentAggregationsToFilterData(
  aggregations: readonly Aggregation[],
  requestClient: RequestClient,
): Promise<AttachmentFilterData> {
  const senders = readBuckets(aggregations, 'fromEmail');
  const folders = readBuckets(aggregations, 'folderId');
  const unnamed = senders?.filter(({ label }) => !label).map(({ key }) => key) ?? [];
  const names = await fetchDisplayNamesByEmails(requestClient, unnamed);
  return {
    ...(senders && {
      from: senders.map(({ key: email, label, count }) => {
        const name = label || names.get(email) || email;
        return { value: personToProfile({ name, email }), count };
      }),
    }),
    ...(folders && { folder: folders.map(({ key, count }) => ({ value: key, count })) }),
  };
}

/** An address whose name is unknown, or could not be fetched, maps to itself. */
export async function fetchDisplayNamesByEmails(
  requestClient: RequestClient,
  emails: string[],
): Promise<Map<string, string>> {
  if (emails.length === 0) return new Map();
  const result = await requestClient.request('BatchGetEmailInfo', { emails });
  const infos = result.isOk() ? result.value.infos : undefined;
  return new Map(emails.map((email, index) => [email, infos?.[index]?.name?.trim() || email]));
}

function readBuckets(aggregations: readonly Aggregation[], field: string) {
  const buckets = aggregations.find((one) => one.field === field)?.buckets;
  if (!buckets?.length) return undefined;
  return buckets.flatMap((bucket) =>
    bucket.key ? [{ key: bucket.key, label: bucket.label?.trim(), count: bucket.count ?? 0 }] : [],
  );
}
