import { observable } from 'corvane-utils';
import type { ConnectionStatus } from '#common/bridge/networkConnectStatus.ts';

export interface ConnectionStatusObserverable {
  set(status: ConnectionStatus): void;
  get(): ConnectionStatus;
  /** Calls back with each new status; returns an unsubscribe function. */
  onChange(listener: (status: ConnectionStatus) => void): () => void;
}

/** Holds one connection status for all who want to know it. */
export function createConnectionStatusObserverable(): ConnectionStatusObserverable {
  const { getValue, setValue, subscribe } = observable<ConnectionStatus>('unknown');
  return {
    get: getValue,
    set: setValue,
    onChange: (listener) => subscribe(() => listener(getValue())),
  };
}
