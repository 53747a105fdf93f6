import { type EitherResult, ok } from 'corvane-err-utils';
import { createBatches, gatewayBatchSize, type IRequestError } from 'corvane-httpclient';

/**
 * Requests a long list in slices that the gateway takes, all at once, and joins the responses in
 * the order of the list. The first slice that failed is the response of a failure.
 */
export async function requestInChunks<Item, Outcome>(
  items: readonly Item[],
  request: (slice: Item[]) => Promise<EitherResult<Outcome[], IRequestError>>,
): Promise<EitherResult<Outcome[], IRequestError>> {
  const responses = await Promise.all(createBatches(items, gatewayBatchSize).map(request));
  const joined: Outcome[] = [];
  for (const response of responses) {
    if (response.isErr()) return response;
    joined.push(...response.value);
  }
  return ok(joined);
}
