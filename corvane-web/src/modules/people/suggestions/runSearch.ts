import { getReactiveValueUntil } from 'corvane-utils';

interface SearchModel<Value> {
  value: Value;
  onUpdate(listener: (value: Value) => void): () => void;
  reload(): unknown;
}

/** Resolves to a search's outcome. One that failed before is cached, and runs again. */
export async function runSearch<Value extends { isLoading: boolean; error?: unknown }>(
  model: SearchModel<Value>,
): Promise<Value> {
  if (model.value.error) void model.reload();
  await getReactiveValueUntil(model, ({ isLoading }) => !isLoading);
  return model.value;
}
