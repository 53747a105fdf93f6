import type { BridgeFragment } from './bridgeFragment.ts';
import type { BridgePage, CallEvent } from './bridgePage.ts';
import type { BridgeChannels } from './bridgeProvider.ts';

type Handler = (event: CallEvent, ...args: unknown[]) => unknown;

/** The main process's end of the bridge: it takes the calls of all pages and pushes events to them. */
export class BridgeModule {
  readonly #channels: BridgeChannels;
  readonly #handlers = new Map<string, ReadonlyMap<string, Handler>>();
  /** What each page listens to, as "namespace/event". */
  readonly #subscriptions = new Map<BridgePage, Set<string>>();

  constructor(channels: BridgeChannels) {
    this.#channels = channels;
  }

  /** Makes the fragment's methods callable; a namespace is registered once. */
  registerFragment(fragment: BridgeFragment): void {
    if (this.#handlers.has(fragment.namespace)) {
      throw new Error(`The bridge already has a fragment "${fragment.namespace}"`);
    }
    fragment.bind(this);
    const handlers = Object.entries(fragment.api) as [string, Handler][];
    this.#handlers.set(fragment.namespace, new Map(handlers));
  }

  /** Serves a page's calls. Returns a function that disconnects it. */
  connectPage(page: BridgePage): () => void {
    const subscriptions = new Set<string>();
    this.#subscriptions.set(page, subscriptions);
    page.messages.handle(this.#channels.subscribe, (_event, namespace, eventName) => {
      subscriptions.add(`${namespace}/${eventName}`);
    });
    page.messages.handle(this.#channels.invokeMain, (event, namespace, method, ...args) =>
      this.#findHandler(String(namespace), String(method))(event, ...args),
    );
    return () => this.#subscriptions.delete(page);
  }

  /** Sends an event to every page that listens to it. */
  sendGlobal(namespace: string, eventName: string, ...args: readonly unknown[]): void {
    for (const page of this.#subscriptions.keys()) this.send(page, namespace, eventName, ...args);
  }

  /** Sends an event to one page, if it listens to it. */
  send(
    target: BridgePage,
    namespace: string,
    eventName: string,
    ...args: readonly unknown[]
  ): void {
    if (!this.#subscriptions.get(target)?.has(`${namespace}/${eventName}`)) return;
    target.messages.send(this.#channels.sendToRemote, namespace, eventName, ...args);
  }

  #findHandler(namespace: string, method: string): Handler {
    const handler = this.#handlers.get(namespace)?.get(method);
    if (!handler) throw new Error(`No method "${method}" in the namespace "${namespace}"`);
    return handler;
  }
}
