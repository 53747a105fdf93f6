/*
 * Yields the calendar changes of one owner step by step, asking for each step from the id that the
 * last success reached. The generator has no end; a request is sent only when the consumer asks
 * for the next step.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import type { RequestClient, StorageIncrement } from 'corvane-request-routes';

export type MmsIncrementGenerator = AsyncGenerator<
  EitherResult<{ calendar: Omit<StorageIncrement, 'maxIncrementId'> }>,
  never
>;

/** Each step fetches the calendar changes since the last successful one. */
export async function* mmsIncrement(
  requestClient: RequestClient,
  owner: string,
): MmsIncrementGenerator {
  const storageType = QueryMimeItemsStorageTypes.Calendar;
  let startIncrementId = 0;
  while (true) {
    const param = JSON.stringify([{ startIncrementId, storageOwner: owner, storageType }]);
    const response = await requestClient.request('MMSLoadIncrement', { param });
    if (response.isErr()) {
      // The start id stays as it is, so the next step asks for the same changes again.
      yield response;
      continue;
    }
    const entry = response.value.dataList?.find((each) => each.storageType === storageType);
    // If the reply has no calendar entry, the id is kept and the step yields an empty calendar.
    const { maxIncrementId = startIncrementId, ...calendar } = entry?.incrementData ?? {};
    startIncrementId = maxIncrementId;
    yield ok({ calendar });
  }
}
