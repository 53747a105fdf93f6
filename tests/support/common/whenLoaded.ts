import { getReactiveValueUntil, type ReactiveModel } from 'corvane-utils';
import { unwrap } from './unwrap.ts';

/** Resolves to a model's value once its current load has ended. */
export async function whenLoaded<Value extends { isLoading: boolean }>(
  model: Pick<ReactiveModel<unknown, Value>, 'value' | 'onUpdate'>,
): Promise<Value> {
  return unwrap(
    await getReactiveValueUntil(model, ({ isLoading }) => !isLoading, { timeoutMS: 20_000 }),
  );
}
