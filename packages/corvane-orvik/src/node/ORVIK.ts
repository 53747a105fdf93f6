import { connect } from 'node:net';
import { Core } from '../core/Core.ts';
import type { Fields } from '../core/values.ts';

/** Sends one request; it rejects when there is no response, or one that reports a failure. */
export type Post = (url: string, body: string) => Promise<void>;

const offlineLimit = 500;
const reachTimeoutMs = 5000;

/** The main process's tracker. Batches wait while its endpoint can't be reached. */
export class ORVIK extends Core {
  _offlineQueue: string[] = [];
  readonly #post: Post;

  constructor(config: Fields, post: Post) {
    super(config);
    this.#post = post;
  }

  send(text: string): void {
    void this.#deliver(text);
  }

  async #deliver(text: string): Promise<void> {
    const { endpoint, endpoint_url: url } = this._config;
    if (!(await canConnect(String(endpoint)))) {
      if (this._offlineQueue.length > offlineLimit) this._offlineQueue.shift();
      this._offlineQueue.push(text);
      return;
    }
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
