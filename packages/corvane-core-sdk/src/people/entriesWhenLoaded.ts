import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import { getReactiveValueUntil } from 'corvane-utils';

interface ListValue<Entry> {
  entries: readonly Entry[];
  isLoading: boolean;
  error?: BasicError;
}

interface ListModel<Entry, Value = ListValue<Entry>> {
  value: Value;
  onUpdate(listener: (value: Value) => void): () => void;
}

/** Waits until a list model is not loading, and returns its entries or its error. */
export async function entriesWhenLoaded<Entry>(
  model: ListModel<Entry>,
  options?: { timeoutMS: number },
): Promise<EitherResult<readonly Entry[]>> {
  const loaded = await getReactiveValueUntil(model, ({ isLoading }) => !isLoading, options);
  if (loaded.isErr()) return loaded;
  return loaded.value.error ? err(loaded.value.error) : ok(loaded.value.entries);
}

/** Loads a paged list to its end, and returns its entries or its error. */
export async function loadAllEntries<Entry>(
  model: ListModel<Entry, ListValue<Entry> & { hasMore: boolean }> & { loadMore(): unknown },
): Promise<EitherResult<readonly Entry[]>> {
  for (;;) {
    const loaded = await entriesWhenLoaded(model);
    if (loaded.isErr() || !model.value.hasMore) return loaded;
    await model.loadMore();
  }
}
