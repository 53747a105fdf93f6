/** Holds developer-tool entries by key, in the order in which the keys were first added. */
export function createDevToolRegistry<Entry>() {
  const entries = new Map<string, Entry>();
  const subscribers = new Set<() => void>();
  const notify = () => {
    for (const subscriber of subscribers) subscriber();
  };

  return {
    get: (): Entry[] => [...entries.values()],
    add(key: string, entry: Entry): void {
      entries.set(key, entry);
      notify();
    },
    remove(key: string): void {
      entries.delete(key);
      notify();
    },
    /** Returns an unsubscribe function. */
    subscribe(subscriber: () => void): () => void {
      subscribers.add(subscriber);
      return () => void subscribers.delete(subscriber);
    },
  };
}
