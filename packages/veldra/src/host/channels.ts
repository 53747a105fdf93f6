/*
 * Lets pages of the host exchange events by name within a namespace. getChannel hands out one
 * Channel for each namespace and connects the bridge, whose events go to the matching channel and
 * on to its listeners. A channel keeps its subscriptions and the last event of each name, so a
 * late subscriber can still get one from before.
 */
import { type ChannelEvent, getBridge } from './environment.ts';
import { isFunction } from './isFunction.ts';
import { pallSdk } from './pallSdk.ts';

type ChannelListener = (event: ChannelEvent) => void;

interface SubscribeOptions {
  /** Also gets events from before the subscription. */
  useCache?: boolean;
}

interface Subscription {
  listener: ChannelListener;
  options: SubscribeOptions;
}

/** Events by name, which pages of the host send to each other. */
export class Channel {
  readonly namespace: string;
  readonly listenerMap = new Map<string, Subscription[]>();
  readonly lastCacheMap = new Map<string, ChannelEvent>();

  constructor(namespace: string) {
    this.namespace = namespace;
  }

  /** Rejects when the host refuses the subscription; the listener stays. */
  subscribe(
    eventName: string,
    listener: ChannelListener,
    options: SubscribeOptions = {},
  ): Promise<void> {
    this.#check(eventName, listener, 'subscribe');
    const subscriptions = this.listenerMap.get(eventName) ?? [];
    this.listenerMap.set(eventName, subscriptions);
    // The listener is entered before the host is asked, so it is in place for events that arrive
    // during the wait. A repeated listener adds no entry, so one event doesn't call it twice.
    if (!subscriptions.some((each) => each.listener === listener)) {
      subscriptions.push({ listener, options });
    }
    return this.#trySubscribeEvent(eventName, listener, options);
  }

  /** The host goes on sending the event. */
  unsubscribe(eventName: string, listener: ChannelListener): void {
    this.#check(eventName, listener, 'unsubscribe');
    const subscriptions = this.listenerMap.get(eventName) ?? [];
    const index = subscriptions.findIndex((each) => each.listener === listener);
    if (index >= 0) subscriptions.splice(index, 1);
  }

  publish(
    eventName: string,
    data: unknown,
    { shouldUpdateCache }: { shouldUpdateCache?: boolean } = {},
  ): Promise<unknown> {
    return pallSdk._invoke('internal.channel.publish', {
      namespace: this.namespace,
      eventName,
      data,
      ...(shouldUpdateCache && { shouldUpdateCache }),
    });
  }

  /** Passes an event of the host on to the listeners. */
  publishCurrentInnerEvent(event: ChannelEvent): void {
    // Only null and undefined count as no data; 0, false and '' are passed on.
    const isPresent = event.data !== undefined && event.data !== null;
    if (!isPresent || event.namespace !== this.namespace) return;
    this.lastCacheMap.set(event.eventName, event);
    // Loops over a copy, since a listener may unsubscribe itself: the splice would shift the list,
    // and the next listener would be skipped.
    for (const { listener, options } of [...(this.listenerMap.get(event.eventName) ?? [])]) {
      if (!event.isCached || options.useCache) listener(event);
    }
  }

  destroy(): void {
    for (const [eventName, subscriptions] of this.listenerMap) {
      for (const { listener } of [...subscriptions]) this.unsubscribe(eventName, listener);
    }
  }

  async #trySubscribeEvent(
    eventName: string,
    listener: ChannelListener,
    { useCache }: SubscribeOptions,
  ): Promise<void> {
    const { namespace } = this;
    const params = { namespace, eventName };
    const answer = (await pallSdk._invoke('internal.channel.subscribe', params)) as
      | ChannelEvent
      | undefined;
    const stored = this.lastCacheMap.get(eventName);
    // With nothing stored, the host's answer takes the way of a live event: it is stored and
    // offered to the other listeners too. Otherwise the answer is ignored, and this listener alone
    // may get the stored event.
    if (!stored) {
      if (answer?.eventName === eventName) this.publishCurrentInnerEvent(answer);
      return;
    }
    // The listener may have been unsubscribed while the answer was awaited.
    const isSubscribed = this.listenerMap
      .get(eventName)
      ?.some((each) => each.listener === listener);
    if (useCache && isSubscribed) listener(stored);
  }

  #check(eventName: string, listener: unknown, operation: string): void {
    if (eventName && isFunction(listener)) return;
    throw new Error(`eventName is null or listener is not a function, ${operation} fail`);
  }
}

const channels = new Map<string, Channel>();
const followed = new WeakSet<object>();

/** Sends the events of the host to their channels. */
function followHost(): void {
  const bridge = getBridge();
  // getChannel calls this each time, so a bridge that appears later is still picked up; `followed`
  // keeps a bridge from being registered twice, which would deliver its events double.
  if (!bridge?.onChannelEvent || followed.has(bridge)) return;
  followed.add(bridge);
  // The channel is looked up for each event, so one created after the registration is reached as
  // well; an event of an unknown namespace is dropped.
  bridge.onChannelEvent((event) => channels.get(event.namespace)?.publishCurrentInnerEvent(event));
}

/** The page's one channel of this name. */
export function getChannel(namespace: string): Channel {
  followHost();
  const channel = channels.get(namespace) ?? new Channel(namespace);
  channels.set(namespace, channel);
  return channel;
}

/**
 * A channel still held elsewhere gets no more events from the bridge after this, and the next
 * getChannel starts with an empty cache.
 */
export function destroyChannel(namespace: string): void {
  channels.get(namespace)?.destroy();
  channels.delete(namespace);
}

export const getAllChannelNamespaces = (): string[] => [...channels.keys()];
