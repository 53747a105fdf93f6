import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import { getReactiveValueUntil } from 'corvane-utils';

interface ListValue<Entry> {
  entries: readonly Entry[];
  isLoading: boolean;
  error?: BasicError;
}

/** Waits until a list model is not loading, and returns its entries or its error. */
export async function entriesWhenLoaded<Entry>(
  model: {
    value: ListValue<Entry>;
    onUpdate(listener: (value: ListValue<Entry>) => void): () => void;
  },
  options?: { timeoutMS: number },
): Promise<EitherResult<readonly Entry[]>> {
  const loaded = await getReactiveValueUntil(model, ({ isLoading }) => !isLoading, options);
  if (loaded.isErr()) return loaded;
  return loaded.value.error ? err(loaded.value.error) : ok(loaded.value.entries);
}
