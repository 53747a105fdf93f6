/** The three message channels between a page and the main process. */
export interface BridgeChannels {
  invokeMain: string;
  subscribe: string;
  sendToRemote: string;
}

export interface DesktopBridgeConfig {
  /** The name under which a page finds its end of the bridge. */
  globalName: string;
  channels: BridgeChannels;
}

/** A page's end of the bridge. */
export interface BridgeProvider {
  invoke(namespace: string, method: string, args: readonly unknown[]): Promise<unknown>;
  on(namespace: string, eventName: string, listener: (...args: unknown[]) => void): () => void;
}

/** The message facility that the desktop host hands to a page's start script. */
interface PageMessages {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  on(channel: string, listener: (...args: unknown[]) => void): () => void;
}

/** The script that installs the bridge in a page; the host runs it before the page's own. */
export function createBridgeStartScript(config: DesktopBridgeConfig): string {
  return `(messages) => (${exposeBridge})(messages, ${JSON.stringify(config)})`;
}

/** Runs in the page, as text: it may use nothing from outside its own body. */
function exposeBridge(messages: PageMessages, { globalName, channels }: DesktopBridgeConfig): void {
  const listeners = new Map<string, Set<(...args: unknown[]) => void>>();

  messages.on(channels.sendToRemote, (namespace, eventName, ...args) => {
    for (const listener of [...(listeners.get(`${namespace}/${eventName}`) ?? [])]) {
      try {
        listener({ namespace, eventName }, ...args);
      } catch (error) {
        // Rethrown asynchronously, so that the other listeners still get the event.
        queueMicrotask(() => {
          throw error;
        });
      }
    }
  });

  const provider: BridgeProvider = {
    invoke: (namespace, method, args) =>
      messages.invoke(channels.invokeMain, namespace, method, ...args),

    on(namespace, eventName, listener) {
      const key = `${namespace}/${eventName}`;
      let ofEvent = listeners.get(key);
      if (!ofEvent) {
        ofEvent = new Set();
        listeners.set(key, ofEvent);
        messages.invoke(channels.subscribe, namespace, eventName);
      }
      ofEvent.add(listener);
      return () => ofEvent.delete(listener);
    },
  };
  Object.defineProperty(globalThis, globalName, { value: Object.freeze(provider) });
}
