import { runQueuedTask } from './runQueuedTask.ts';

export interface AsyncConsumeMessageQueueManager<Message extends { id: string }> {
  /** Adds a message at the end and starts consuming. */
  push: (message: Message) => void;
  /** Replaces the waiting messages, for example to merge some, and starts consuming. */
  update: (change: (messages: readonly Message[]) => Message[]) => void;
  /** Drops the waiting messages. */
  clear: () => void;
  /** Drops the waiting messages and consumes no more. */
  dispose: () => void;
  /** The waiting messages, without the one that is being handled. */
  getMessages: () => readonly Message[];
  /**
   * Calls back once, when a message of that id was handled or dropped; returns an unsubscribe
   * function.
   */
  onMessageFinish: (id: string, listener: () => void) => () => void;
}

/** Hands messages to their consumer one after another, each when the one before is done. */
export function createAsyncConsumeMessageQueueManager<Message extends { id: string }>({
  onMessage,
}: {
  onMessage: (
    message: Message,
    manager: AsyncConsumeMessageQueueManager<Message>,
  ) => Promise<unknown>;
}): AsyncConsumeMessageQueueManager<Message> {
  const finishListeners = new Map<string, Set<() => void>>();
  let messages: readonly Message[] = [];
  let isHandling = false;
  let isDisposed = false;

  function finish(id: string) {
    const listeners = finishListeners.get(id) ?? [];
    finishListeners.delete(id);
    for (const listener of listeners) listener();
  }

  function replace(next: readonly Message[]) {
    const kept = new Set(next.map(({ id }) => id));
    const dropped = new Set(messages.map(({ id }) => id).filter((id) => !kept.has(id)));
    messages = next;
    for (const id of dropped) finish(id);
  }

  async function consume() {
    if (isHandling) return;
    isHandling = true;
    while (!isDisposed) {
      const [message, ...rest] = messages;
      if (!message) break;
      messages = rest;
      await runQueuedTask(() => onMessage(message, manager));
      finish(message.id);
    }
    isHandling = false;
  }

  const manager: AsyncConsumeMessageQueueManager<Message> = {
    push(message) {
      messages = [...messages, message];
      void consume();
    },
    update(change) {
      replace(change(messages));
      void consume();
    },
    clear: () => replace([]),
    dispose() {
      isDisposed = true;
      replace([]);
    },
    getMessages: () => messages,
    onMessageFinish(id, listener) {
      const listeners = finishListeners.get(id) ?? new Set();
      finishListeners.set(id, listeners.add(listener));
      return () => {
        listeners.delete(listener);
      };
    },
  };
  return manager;
}
