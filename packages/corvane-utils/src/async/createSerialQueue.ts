export type SerialQueue = <T>(task: () => Promise<T>) => Promise<T>;

/** Runs tasks one after another, whether or not the previous one failed. */
export function createSerialQueue(): SerialQueue {
  let tail: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = tail.then(task, task);
    tail = result;
    return result;
  };
}

/**
 * Lets all calls that arrive before a run has started share that run. A call during a run causes
 * one more, because the running one may already have missed what the caller knows.
 */
export function coalesce<T>(task: () => Promise<T>, queue = createSerialQueue()): () => Promise<T> {
  let waiting: Promise<T> | undefined;
  return () => {
    waiting ??= queue(() => {
      waiting = undefined;
      return task();
    });
    return waiting;
  };
}

/** One serial queue per key; tasks without a common key don't wait for each other. */
export function createKeyedQueue() {
  const tails = new Map<string, Promise<unknown>>();
  return <T>(keys: string | readonly string[], task: () => Promise<T>): Promise<T> => {
    const all = [keys].flat();
    const result = Promise.all(all.map((key) => tails.get(key))).then(task);
    function forget() {
      for (const key of all) if (tails.get(key) === tail) tails.delete(key);
    }
    const tail: Promise<unknown> = result.then(forget, forget);
    for (const key of all) tails.set(key, tail);
    return result;
  };
}
