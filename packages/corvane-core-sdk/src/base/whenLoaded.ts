import type { BasicError } from 'corvane-err-utils';
import { getReactiveValueUntil } from 'corvane-utils';

interface LoadState {
  isLoading: boolean;
  error?: BasicError;
}

/** Waits for a kept model's load. A failed load is retried, so that an offline start doesn't stick. */
export async function whenLoaded<
  Model extends {
    value: LoadState;
    onUpdate(listener: (value: LoadState) => void): () => void;
    reload(): unknown;
  },
>(model: Model): Promise<Model> {
  if (model.value.error && !model.value.isLoading) void model.reload();
  await getReactiveValueUntil<LoadState>(model, ({ isLoading }) => !isLoading);
  return model;
}
