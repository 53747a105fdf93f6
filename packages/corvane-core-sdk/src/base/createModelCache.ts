import { LRUCache } from 'lru-cache';
import type { SdkDeps } from './sdkDeps.ts';

/**
 * Keeps recently used models active for the next view that needs them. An evicted model stops
 * once its last listener has left.
 */
export function createModelCache<Model extends { dropFromCache(): void }>(
  deps: Pick<SdkDeps, 'onDispose'>,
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
