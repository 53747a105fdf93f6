import { replaceAgents } from './nodeFetch.ts';

/** Where Node keeps the connection pool of `fetch`. */
const dispatcherKey = Symbol.for('undici.globalDispatcher.1');

interface ConnectionPool {
  constructor: new () => ConnectionPool;
  /** Lets the requests in flight finish. */
  close(): Promise<void>;
}

/**
 * Makes the next requests open new connections. After a sleep or a change of network, the idle
 * ones are often dead without Node knowing it, and a request over one hangs until its timeout.
 */
export function closeIdleConnections(): void {
  replaceAgents();
  const globals = globalThis as { [dispatcherKey]?: ConnectionPool };
  const pool = globals[dispatcherKey];
  if (!pool) return;
  globals[dispatcherKey] = new pool.constructor();
  void pool.close();
}
