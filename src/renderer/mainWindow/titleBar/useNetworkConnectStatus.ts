import { useEffect, useState } from 'react';
import type { ConnectionStatus } from '#common/bridge/networkConnectStatus.ts';
import { norvo } from '../../norvo.ts';

interface Source<Value> {
  initial: Value;
  get(): Promise<Value>;
  subscribe(listener: (value: Value) => void): () => void;
}

const status: Source<ConnectionStatus> = {
  initial: 'unknown',
  get: () => norvo.networkConnectStatus.getNetworkStatus(),
  subscribe: (listener) =>
    norvo.networkConnectStatus.on('onNetworkStatusChange', (_event, change) =>
      listener(change.status),
    ),
};

const unreachableAccountIds: Source<readonly string[]> = {
  initial: [],
  get: () => norvo.networkConnectStatus.getUnreachableAccountIds(),
  subscribe: (listener) =>
    norvo.networkConnectStatus.on('onUnreachableAccountsChange', (_event, ids) => listener(ids)),
};

/** An event wins over a snapshot that arrives after it. */
function useSource<Value>(source: Source<Value>, enabled: boolean | undefined): Value {
  const [value, setValue] = useState(source.initial);

  useEffect(() => {
    if (!enabled) return;
    let acceptsSnapshot = true;
    const unsubscribe = source.subscribe((next) => {
      acceptsSnapshot = false;
      setValue(next);
    });
    void source.get().then((current) => {
      if (acceptsSnapshot) setValue(current);
    });
    return () => {
      acceptsSnapshot = false;
      unsubscribe();
    };
  }, [source, enabled]);

  return value;
}

/** Whether the mail service can be reached. While disabled, it keeps its last value. */
export function useNetworkConnectStatus(
  { enabled }: { enabled?: boolean } = { enabled: true },
): ConnectionStatus {
  return useSource(status, enabled);
}

export const useUnreachableAccountIds = () => useSource(unreachableAccountIds, true);
