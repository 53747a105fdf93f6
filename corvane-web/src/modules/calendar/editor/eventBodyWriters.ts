import type { ComposeEventReactiveModel } from 'corvane-core-sdk';

const writers = new WeakMap<ComposeEventReactiveModel, () => Promise<unknown>>();

/** Returns an unregister function. */
export function registerEventBodyWriter(
  model: ComposeEventReactiveModel,
  write: () => Promise<unknown>,
): () => void {
  writers.set(model, write);
  return () => void (writers.get(model) === write && writers.delete(model));
}

/** Brings the model up to date with its open editor. Await it before another editor takes over. */
export async function flushEventBody(model: ComposeEventReactiveModel): Promise<void> {
  await writers.get(model)?.();
}
