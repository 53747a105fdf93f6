import { getReactiveValueUntil } from 'corvane-utils';
import { LRUCache } from 'lru-cache';

export const CacheMaxLength = 10;
export const MaxCacheAge = 60_000;

interface Model {
  value: { isLoading: boolean; error?: unknown };
  onUpdate(listener: () => void): () => void;
  reload(): unknown;
}

/**
 * Caches the models of recent lookups. Unlike `createModelCache`, it never drops a model: it only
 * listens to each one until it leaves, which keeps the model active between two views.
 */
export function createLookupCache<Cached extends Model>({
  max = CacheMaxLength,
  updateAgeOnGet = true,
  onFailed = 'reload',
}: {
  max?: number;
  updateAgeOnGet?: boolean;
  /** What a lookup does with a cached model whose last load failed. */
  onFailed?: 'reload' | 'replace' | 'keep';
} = {}) {
  const cache = new LRUCache<string, { model: Cached; release(): void }>({
    max,
    ttl: MaxCacheAge,
    ttlResolution: 0,
    updateAgeOnGet,
    perf: { now: () => Date.now() },
    dispose: ({ release }) => release(),
  });

  function lookUp(key: string, create: () => Cached): Cached {
    const cached = cache.get(key)?.model;
    if (cached && !(cached.value.error && onFailed === 'replace')) {
      if (onFailed === 'reload' && cached.value.error && !cached.value.isLoading) cached.reload();
      return cached;
    }
    const model = create();
    cache.set(key, { model, release: model.onUpdate(() => undefined) });
    return model;
  }

  return { lookUp, resetCache: () => cache.clear() };
}

/** Resolves to a model's value once it is not loading, failed or not. */
export async function settledValue<Value extends { isLoading: boolean }>(model: {
  value: Value;
  onUpdate(listener: (value: Value) => void): () => void;
}): Promise<Value> {
  await getReactiveValueUntil(model, ({ isLoading }) => !isLoading);
  return model.value;
}
