/** What the parts of the exposure plug-in tell each other. */
export const EventType = {
  /** The set of listeners changed. */
  EXP_CONFIG_CHANGE: 'EXP_CONFIG_CHANGE',
  /** The document changed, as the `ChangeNotice` says. */
  DOM_CHANGE: 'DOM_CHANGE',
  /** Elements left the document; carries the ids of the watched ones. */
  DOM_REMOVE: 'DOM_REMOVE',
  /** Listeners wait for other elements than before. */
  EXP_WATCH_CHANGE: 'EXP_WATCH_CHANGE',
} as const;

export type EventType = (typeof EventType)[keyof typeof EventType];

export interface ChangeNotice {
  type: 'mob' | 'init';
}

type Handler = (topic: EventType, ...args: readonly unknown[]) => void;

/** An event bus. A publisher's own code finishes before anyone hears of the event. */
export class PubSub {
  readonly handlerMap = new Map<EventType, Handler[]>();

  subscribe(topic: EventType, handler: Handler): void {
    this.handlerMap.set(topic, [...(this.handlerMap.get(topic) ?? []), handler]);
  }

  /** Removes every handler with the same source text: copies of the tracker share the bus. */
  unsubscribe(topic: EventType, handler: Handler): void {
    const kept = this.handlerMap.get(topic)?.filter((one) => String(one) !== String(handler)) ?? [];
    if (kept.length > 0) this.handlerMap.set(topic, kept);
    else this.handlerMap.delete(topic);
  }

  subscribeOnce(topic: EventType, handler: Handler): this {
    const handleOnce: Handler = (...args) => {
      this.unsubscribe(topic, handleOnce);
      handler(...args);
    };
    this.subscribe(topic, handleOnce);
    return this;
  }

  publish(topic: EventType, ...args: readonly unknown[]): this {
    queueMicrotask(() => {
      for (const handler of this.handlerMap.get(topic) ?? []) handler(topic, ...args);
    });
    return this;
  }
}
