import { isDeepStrictEqual } from 'node:util';
import { isServiceUnreachable } from 'corvane-err-utils';
import { requestCancelledCode } from 'corvane-httpclient';
import { joinSubscriptions, observable, type ReadonlyObservable } from 'corvane-utils';
import type { ConnectionStatus } from '#common/bridge/networkConnectStatus.ts';
import type { HostNetwork } from '../../host/index.ts';
import type { RequestCallbacks } from '../httpClient/index.ts';
import { checkNetworkConnectivity, getNetworkCheckUrl } from './checkNetworkConnectivity.ts';
import { createConnectionStatusObserverable } from './connectionStatus.ts';

const DETECT_TIMEOUT = 5000;
const retryInterval = 10_000;

/** Watches the service of one account through the account's own requests. */
export interface AccountConnection extends Required<RequestCallbacks> {
  /** The push connection is the first to notice that the network is gone. */
  onPushError(error: { code: string }): void;
  dispose(): void;
}

export interface ConnectionStatusManager {
  getNetworkStatus(): ConnectionStatus;
  /** Calls back with each new status; returns an unsubscribe function. */
  onNetworkStatusChange(listener: (status: ConnectionStatus) => void): () => void;
  unreachableAccountIds: ReadonlyObservable<readonly string[]>;
  /** The status for one account, whose service may be out of reach while another's works. */
  ofAccount(
    accountId: string,
  ): Pick<ConnectionStatusManager, 'getNetworkStatus' | 'onNetworkStatusChange'>;
  createAccountConnection(account: { accountId: string; apiHost: string }): AccountConnection;
  /** Queries an account's service now whether it can be reached. */
  retryAccountConnection(accountId: string): Promise<void>;
}

/**
 * Knows whether the mail service can be reached. Requests that end well or badly tell most of it;
 * after one that met no service, the service is queried by itself until it responds.
 */
export function createConnectionStatusManager(
  network: Pick<HostNetwork, 'isOnline' | 'onChange'>,
  intervals = { retryInterval, timeout: DETECT_TIMEOUT },
): ConnectionStatusManager {
  const status = createConnectionStatusObserverable();
  const connections = new Map<string, Connection>();
  const unreachableAccountIds = observable<readonly string[]>([]);

  function update(): void {
    const ids = [...connections.keys()].filter((id) => connections.get(id)?.isReachable === false);
    if (!isDeepStrictEqual(ids, unreachableAccountIds.getValue()))
      unreachableAccountIds.setValue(ids);
    const known = [...connections.values()].map(({ isReachable }) => isReachable);
    // The service may stand on this very machine: what its responses say counts more.
    if (known.includes(true)) status.set('normal');
    else if (known.includes(false) || !network.isOnline()) status.set('abnormal');
    else status.set('unknown');
  }

  network.onChange(() => {
    for (const connection of connections.values()) void connection.detect();
    update();
  });
  update();

  return {
    getNetworkStatus: status.get,
    onNetworkStatusChange: status.onChange,
    unreachableAccountIds,
    ofAccount(accountId) {
      const getNetworkStatus = (): ConnectionStatus =>
        unreachableAccountIds.getValue().includes(accountId) ? 'abnormal' : status.get();
      return {
        getNetworkStatus,
        onNetworkStatusChange(listener) {
          let last = getNetworkStatus();
          function follow() {
            const next = getNetworkStatus();
            if (next === last) return;
            last = next;
            listener(next);
          }
          return joinSubscriptions(
            status.onChange(follow),
            unreachableAccountIds.subscribe(follow),
          );
        },
      };
    },
    createAccountConnection({ accountId, apiHost }) {
      const connection = new Connection(getNetworkCheckUrl(apiHost), intervals, update);
      connections.set(accountId, connection);
      void connection.detect();
      return {
        onRequestSuccess: () => connection.setReachable(true),
        onRequestError(error) {
          // We cancel requests ourselves after a sleep, with or without a network.
          if (error.code === requestCancelledCode) return;
          // Any other failure comes from the service, so it was there.
          if (isServiceUnreachable(error)) void connection.detect();
          else connection.setReachable(true);
        },
        onPushError(error) {
          if (isServiceUnreachable(error)) void connection.detect();
        },
        dispose() {
          connection.dispose();
          if (connections.get(accountId) === connection) connections.delete(accountId);
          update();
        },
      };
    },
    async retryAccountConnection(accountId) {
      await connections.get(accountId)?.detect();
    },
  };
}

class Connection {
  isReachable: boolean | undefined;
  readonly #url: string;
  readonly #intervals: { retryInterval: number; timeout: number };
  readonly #onChange: () => void;
  readonly #lifecycle = new AbortController();
  #isDetecting = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    url: string,
    intervals: { retryInterval: number; timeout: number },
    onChange: () => void,
  ) {
    this.#url = url;
    this.#intervals = intervals;
    this.#onChange = onChange;
  }

  setReachable(isReachable: boolean): void {
    if (this.#lifecycle.signal.aborted) return;
    clearTimeout(this.#timer);
    this.isReachable = isReachable;
    this.#onChange();
    if (isReachable) return;
    // An outage begins for all clients at once. They must not all return at the same moment, too.
    const pauseMs = this.#intervals.retryInterval * (1 - Math.random() / 2);
    this.#timer = setTimeout(() => this.detect(), pauseMs).unref();
  }

  /** Queries the service itself, unless that is going on already. */
  async detect(): Promise<void> {
    const { signal } = this.#lifecycle;
    if (this.#isDetecting || signal.aborted) return;
    this.#isDetecting = true;
    const { timeout } = this.#intervals;
    const checked = await checkNetworkConnectivity({ url: this.#url, retries: 1, timeout, signal });
    this.#isDetecting = false;
    this.setReachable(checked.isOk());
  }

  dispose(): void {
    clearTimeout(this.#timer);
    this.#lifecycle.abort();
  }
}
