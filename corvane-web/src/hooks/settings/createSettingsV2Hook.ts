import type { SettingsV2, SettingsV2Key, SettingsV2Store } from 'corvane-core-sdk';
import { type EitherResult, ok } from 'corvane-err-utils';
import { settingsV2Defaults } from 'corvane-request-routes';
import { readWithRetries } from 'corvane-utils';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { useCoreSDK } from '../host/coreSDK.tsx';

/** Creates a hook that reads these settings of the current account and follows their changes. */
export function createSettingsV2Hook<const Key extends SettingsV2Key>(
  keys: readonly Key[],
  { useCache = true }: { useCache?: boolean } = {},
) {
  type Result = EitherResult<Pick<SettingsV2, Key>>;

  const defaults = Object.fromEntries(keys.map((key) => [key, settingsV2Defaults[key]]));

  function readCache(store: SettingsV2Store): Result | undefined {
    const values = store.peek(keys);
    return values && ok(values);
  }

  return function useSettingsV2({ skip = false }: { skip?: boolean } = {}) {
    const store = useCoreSDK().settingsSDK.settingsV2;
    const [loaded, setLoaded] = useState<{ store: SettingsV2Store; result: Result }>();
    // Cached values are there for the first render.
    const cached = useMemo(() => (useCache && !skip ? readCache(store) : undefined), [store, skip]);

    useEffect(() => {
      if (skip) return;
      const unmounted = new AbortController();
      const { signal } = unmounted;
      const show = (result?: Result) => {
        if (result && !signal.aborted) setLoaded({ store, result });
      };
      const unsubscribe = store.subscribe(keys, () => show(readCache(store)));
      const load = () => store.get(keys, { useCache });
      void readWithRetries(load, { signal, onFailure: show }).then(show);
      return () => {
        unmounted.abort();
        unsubscribe();
      };
    }, [store, skip]);

    const refetch = useCallback(async () => {
      const result = await store.get(keys, { useCache: false });
      setLoaded((last) => (last && last.store !== store ? last : { store, result }));
      return result;
    }, [store]);

    const result = loaded?.store === store ? loaded.result : cached;
    return {
      result,
      /** The defaults while the settings load, and after a failure. */
      settings: result?.isOk() ? result.value : (defaults as Pick<SettingsV2, Key>),
      isInitialLoading: !skip && !result,
      refetch,
    };
  };
}
