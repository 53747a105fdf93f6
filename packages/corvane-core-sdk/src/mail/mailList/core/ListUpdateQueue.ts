import { createAsyncConsumeMessageQueueManager } from 'corvane-utils';

/** Arrays of ids by what happened to them, such as `newStableIds`. */
export type ChangedIds = Readonly<Record<string, readonly string[]>>;

export type ListUpdate =
  | { type: 'loadNextPage'; isSilence: boolean }
  | { type: 'reload'; isSilence: boolean }
  | { type: 'checkNewMail'; ids: ChangedIds };

type Message = ListUpdate & { id: string };

/** Runs the loads of one list one at a time, and merges those that are still waiting. */
export class ListUpdateQueue {
  readonly #manager;
  #lastId = 0;
  #isDisposed = false;

  constructor(handleUpdateEvent: (update: ListUpdate) => Promise<unknown>) {
    this.#manager = createAsyncConsumeMessageQueueManager<Message>({
      onMessage: handleUpdateEvent,
    });
  }

  enqueueNextPage({ isSilence = false } = {}): void {
    const waiting = this.findWaiting('loadNextPage');
    if (waiting) this.#replace({ ...waiting, isSilence: waiting.isSilence && isSilence });
    else this.#manager.push(this.#toMessage({ type: 'loadNextPage', isSilence }));
  }

  /** A reload makes other waiting work pointless and replaces it. Returns the message's id. */
  enqueueReload(isSilence: boolean): string {
    const waiting = this.findWaiting('reload');
    if (waiting) {
      this.#replace({ ...waiting, isSilence: waiting.isSilence && isSilence });
      return waiting.id;
    }
    const message = this.#toMessage({ type: 'reload', isSilence });
    this.#manager.update(() => [message]);
    return message.id;
  }

  enqueueCheck(ids: ChangedIds): void {
    const waiting = this.findWaiting('checkNewMail');
    if (!waiting) {
      this.#manager.push(this.#toMessage({ type: 'checkNewMail', ids }));
      return;
    }
    const merged = { ...waiting.ids };
    for (const [kind, added] of Object.entries(ids)) {
      merged[kind] = [...new Set([...(merged[kind] ?? []), ...added])];
    }
    this.#replace({ ...waiting, ids: merged });
  }

  findWaiting<Type extends ListUpdate['type']>(type: Type) {
    return this.#manager
      .getMessages()
      .find((message): message is Extract<Message, { type: Type }> => message.type === type);
  }

  /** Resolves when a waiting or running message has been handled or dropped. */
  async whenFinished(id: string): Promise<void> {
    if (this.#isDisposed) return;
    await new Promise<void>((resolve) => this.#manager.onMessageFinish(id, resolve));
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#manager.dispose();
  }

  #toMessage(update: ListUpdate): Message {
    return { ...update, id: `${++this.#lastId}` };
  }

  #replace(next: Message): void {
    this.#manager.update((messages) => messages.map((one) => (one.id === next.id ? next : one)));
  }
}
