/**
 * Counts the page's unfinished fetch and XMLHttpRequest calls by replacing both entry points while
 * at least one listener is subscribed. The first subscription installs the wrappers and the last
 * one to leave puts the originals back. In between, each wrapped call raises a shared counter, and
 * lowers it and tells the listeners once it has ended.
 */
type Listener = () => void;

const listeners = new Set<Listener>();
let pendingCount = 0;
let restore: (() => void) | undefined;

function start(): () => void {
  pendingCount += 1;
  // Lets the returned function take effect once, so that no request lowers the count twice.
  let isPending = true;
  return () => {
    if (!isPending) return;
    isPending = false;
    pendingCount -= 1;
    for (const listener of listeners) listener();
  };
}

function intercept(): () => void {
  const { fetch } = globalThis;
  const { send } = XMLHttpRequest.prototype;
  const followedFetch: typeof fetch = (...args) => {
    const finish = start();
    const response = fetch(...args);
    // Runs on success and failure alike; the caller still gets the untouched promise, including
    // its rejection.
    response.then(finish, finish);
    return response;
  };
  const followedSend: typeof send = function followed(this: XMLHttpRequest, body) {
    this.addEventListener('loadend', start(), { once: true });
    send.call(this, body);
  };
  globalThis.fetch = followedFetch;
  XMLHttpRequest.prototype.send = followedSend;
  return () => {
    // Others may have wrapped them since.
    if (globalThis.fetch === followedFetch) globalThis.fetch = fetch;
    if (XMLHttpRequest.prototype.send === followedSend) XMLHttpRequest.prototype.send = send;
  };
}

/** Follows the page's requests while anyone listens. */
export const requestInterceptor = {
  hasPending: (): boolean => pendingCount > 0,
  /** Calls back whenever a request has ended. Returns an unsubscribe function. */
  subscribe(listener: Listener): () => void {
    if (listeners.size === 0) restore = intercept();
    listeners.add(listener);
    return () => {
      if (listeners.delete(listener) && listeners.size === 0) restore?.();
    };
  },
};
