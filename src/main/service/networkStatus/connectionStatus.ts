import type { ConnectionStatus } from '../../../common/bridge/networkConnectStatus.ts';

export interface ConnectionStatusObserverable {
  set(status: ConnectionStatus): void;
  get(): ConnectionStatus;
  /** Calls back with each new status; the answer ends that. */
  onChange(listener: (status: ConnectionStatus) => void): () => void;
}

/** Holds one connection status for all who want to know it. */
export function createConnectionStatusObserverable(): ConnectionStatusObserverable {
  const listeners = new Set<(status: ConnectionStatus) => void>();
  let current: ConnectionStatus = 'unknown';
  return {
    get: () => current,
    set(status) {
      if (status === current) return;
      current = status;
      for (const listener of [...listeners]) listener(status);
    },
    onChange(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
