import type { BaseDeps } from './baseDeps.ts';

/**
 * Returns a getter that creates a model on first use and keeps it active, with or without
 * listeners, until the account is released.
 */
export function keepModel<Model extends { isDropFromCache: boolean; deactivate(): void }>(
  deps: Pick<BaseDeps, 'onDispose'>,
  create: () => Model,
): () => Model {
  let kept: Model | undefined;
  return () => {
    if (kept) return kept;
    const model = create();
    model.isDropFromCache = false;
    kept = model;
    deps.onDispose(() => model.deactivate());
    return model;
  };
}
