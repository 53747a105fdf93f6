import { LRUCache } from 'lru-cache';
import type { BaseDeps } from './baseDeps.ts';

/**
 * Keeps recently used models active for the next view that needs them. An evicted model stops
 * once its last listener has left.
 */
export function createModelCache<Model extends { dropFromCache(): void }>(
  deps: Pick<BaseDeps, 'onDispose'>,
  { maxSize, maxIdleMs }: { maxSize: number; maxIdleMs: number },
): LRUCache<string, Model> {
  const cache = new LRUCache<string, Model>({
    max: maxSize,
    ttl: maxIdleMs,
    ttlAutopurge: true,
    ttlResolution: 0,
    updateAgeOnGet: true,
    // Unlike `performance.now`, the wall clock keeps running while the machine sleeps.
    perf: { now: () => Date.now() },
    dispose: (model) => model.dropFromCache(),
  });
  deps.onDispose(() => cache.clear());
  return cache;
}

/** Returns the model cached under a key, creating and caching it first if there is none. */
export function getOrCreateModel<Model extends { isDropFromCache: boolean }>(
  cache: LRUCache<string, Model>,
  key: string,
  create: () => Model,
): Model {
  const cached = cache.get(key);
  if (cached) return cached;
  const model = create();
  model.isDropFromCache = false;
  cache.set(key, model);
  return model;
}
