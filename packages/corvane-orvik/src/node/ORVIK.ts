import { connect } from 'node:net';
import { Core } from '../core/Core.ts';
import type { Fields } from '../core/values.ts';

/** Sends one request; it rejects when there is no response, or one that reports a failure. */
export type Post = (url: string, body: string) => Promise<void>;

const offlineLimit = 500;
const reachTimeoutMs = 5000;

/** The main process's tracker. Batches wait while its endpoint can't be reached. */
export class ORVIK extends Core {
  _offlineQueue: string[];
  readonly #post: Post;
  /** Wait to learn whether the endpoint can be reached. */
  readonly #checked = new Set<string>();
  #isDisposed = false;

  /** `unsent` are batches that an earlier process has left. */
  constructor(config: Fields, post: Post, unsent: readonly string[] = []) {
    super(config);
    this.#post = post;
    this._offlineQueue = [...unsent];
  }

  send(text: string): void {
    if (this.#isDisposed) this._offlineQueue.push(text);
    else void this.#deliver(text);
  }

  /** Holds batches back until one can be sent. */
  keep(batches: readonly string[]): void {
    for (const text of batches) {
      if (this._offlineQueue.length > offlineLimit) this._offlineQueue.shift();
      this._offlineQueue.push(text);
    }
  }

  /** Stops sending. Returns the batches that are left, for the next process. */
  dispose(): string[] {
    this.#isDisposed = true;
    this._sendAll();
    return [...this._offlineQueue, ...this.#checked];
  }

  async #deliver(text: string): Promise<void> {
    const { endpoint, endpoint_url: url } = this._config;
    this.#checked.add(text);
    const isReachable = await canConnect(String(endpoint));
    if (this.#isDisposed) return;
    this.#checked.delete(text);
    if (!isReachable) return this.keep([text]);
    const waiting = this._offlineQueue;
    this._offlineQueue = [];
    for (const earlier of waiting) this.send(earlier);
    this.debug('[ORVIK] send', text);
    const body = JSON.stringify({ gokey: encodeURIComponent(text), gmkey: 'EXP' });
    try {
      await this.#post(String(url), body);
    } catch (error) {
      console.warn('[ORVIK] send fail', error);
    }
  }
}

/** Whether the server of a URL accepts connections. */
async function canConnect(endpoint: string): Promise<boolean> {
  const url = URL.parse(endpoint);
  if (!url) return false;
  const port = Number(url.port) || (url.protocol === 'http:' ? 80 : 443);
  return new Promise((resolve) => {
    const socket = connect({ host: url.hostname, port, timeout: reachTimeoutMs });
    const settle = (isReachable: boolean) => {
      socket.destroy();
      resolve(isReachable);
    };
    socket
      .once('connect', () => settle(true))
      .once('timeout', () => settle(false))
      .once('error', () => settle(false));
  });
}
