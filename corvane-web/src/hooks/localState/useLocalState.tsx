import { type ReactNode, useCallback, useSyncExternalStore } from 'react';
import { createRequiredContext } from '../host/createRequiredContext.ts';
import type { LocalStateApi } from './localStateApi.ts';

const seam = createRequiredContext<LocalStateApi>(
  'useLocalState must be used within a LocalStateProvider',
);

export function LocalStateProvider({ api, children }: { api: LocalStateApi; children: ReactNode }) {
  return <seam.Provider value={api}>{children}</seam.Provider>;
}

/** A device-level flag; all components that use the same key stay in step. */
export function useLocalState(key: string) {
  const api = seam.useValue();
  const getValue = useCallback(() => api.get(key), [api, key]);
  const setValue = useCallback((value: boolean) => void api.set(key, value), [api, key]);
  const subscribe = useCallback(
    (notify: () => void) => api.subscribe((changedKey) => changedKey === key && notify()),
    [api, key],
  );
  return { value: useSyncExternalStore(subscribe, getValue), getValue, setValue };
}
