import { useEffect, useEffectEvent, useReducer, useRef } from 'react';

const KEY_SEPARATOR = '\0';

/**
 * Resolves each key once per scope, with all new keys in one call, and returns a lookup.
 * `resolve` returns undefined for a failed batch, which is retried when the keys next change.
 */
export function useLazyBatchResolver<Value>({
  keys,
  scope,
  resolve,
}: {
  keys: readonly string[];
  scope: unknown;
  resolve: (keys: string[]) => Promise<ReadonlyMap<string, Value> | undefined>;
}): (key: string) => Value | undefined {
  const held = useRef<{ scope: unknown; values: Map<string, Value | undefined> }>(undefined);
  if (!held.current || held.current.scope !== scope) held.current = { scope, values: new Map() };
  const cache = held.current.values;
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const resolveLatest = useEffectEvent(resolve);
  const joinedKeys = keys.join(KEY_SEPARATOR);

  useEffect(() => {
    const batch = [...new Set(joinedKeys.split(KEY_SEPARATOR))].filter(
      (key) => key && !cache.has(key),
    );
    if (batch.length === 0) return;
    for (const key of batch) cache.set(key, undefined);
    void resolveLatest(batch).then((values) => {
      for (const key of batch) {
        if (values) cache.set(key, values.get(key));
        else cache.delete(key);
      }
      if (values && held.current?.values === cache) rerender();
    });
  }, [joinedKeys, cache]);

  return (key) => cache.get(key);
}
