import { type EitherResult, ok } from 'corvane-err-utils';
import { createBatches, gatewayBatchSize, type IRequestError } from 'corvane-httpclient';

/**
 * Asks for a long list in slices that the gateway takes, all at once, and joins the answers in the
 * order of the list. The first slice that failed is the answer of a failure.
 */
export async function askInSlices<Item, Answer>(
  items: readonly Item[],
  ask: (slice: Item[]) => Promise<EitherResult<Answer[], IRequestError>>,
): Promise<EitherResult<Answer[], IRequestError>> {
  const answers = await Promise.all(createBatches(items, gatewayBatchSize).map(ask));
  const joined: Answer[] = [];
  for (const answer of answers) {
    if (answer.isErr()) return answer;
    joined.push(...answer.value);
  }
  return ok(joined);
}
