/*
 * Turns the document's mutations into two notices on a `PubSub`: the ids of watched elements that
 * were removed, then the change itself. Ids are gathered as mutations arrive and wait in
 * `#removedIds` until the next publication, which may be throttled.
 */
import { type ChangeNotice, EventType, type PubSub } from './PubSub.ts';
import { throttle } from './throttle.ts';
import { AUTO_EXP_HASH_KEY } from './WatchElement.ts';

const throttleMs = 200;

export interface DOMWatcherConfig {
  /** False reports each change of the document at once. */
  isThrottleWatch?: boolean;
  /** Attributes that decide which elements are watched. */
  attributes?: readonly string[];
}

/** Publishes that the document changed, and which watched elements left it. */
export class DOMWatcher {
  readonly #pubSub: PubSub;
  readonly #attributes: readonly string[];
  readonly #publishThrottled = throttle(
    (notice: ChangeNotice) => this.#publish(notice),
    throttleMs,
  );
  readonly #isThrottled: boolean;
  #observer: MutationObserver | undefined;
  #removedIds: string[] = [];

  constructor(pubSub: PubSub, { isThrottleWatch = true, attributes = [] }: DOMWatcherConfig = {}) {
    this.#pubSub = pubSub;
    this.#isThrottled = isThrottleWatch;
    this.#attributes = attributes;
  }

  start(): void {
    // A second start would otherwise leave the earlier observer running.
    this.stop();
    this.#observer = new MutationObserver((records) => {
      for (const { removedNodes } of records) {
        // Gathered even when publishing is throttled, since the notice itself carries no nodes. An
        // element that is merely moved counts as removed too.
        for (const node of removedNodes) this.#gatherIds(node);
      }
      if (this.#isThrottled) this.#publishThrottled({ type: 'mob' });
      else this.#publish({ type: 'mob' });
    });
    const { length } = this.#attributes;
    // With no attributes this is `false`, which spreads to nothing, so only added and removed
    // nodes are observed.
    const attributes = length > 0 && { attributeFilter: [...this.#attributes] };
    this.#observer.observe(document, { childList: true, subtree: true, ...attributes });
  }

  stop(): void {
    this.#observer?.disconnect();
    this.#observer = undefined;
    // A pending notice and its ids are discarded, not published.
    this.#publishThrottled.cancel();
    this.#removedIds = [];
  }

  #gatherIds(node: Node): void {
    if (!(node instanceof Element)) return;
    // `querySelectorAll` leaves out the node itself, which may have no id.
    for (const element of [node, ...node.querySelectorAll(`[${AUTO_EXP_HASH_KEY}]`)]) {
      const id = element.getAttribute(AUTO_EXP_HASH_KEY);
      if (id) this.#removedIds.push(id);
    }
  }

  #publish(notice: ChangeNotice): void {
    if (this.#removedIds.length > 0) {
      this.#pubSub.publish(EventType.DOM_REMOVE, this.#removedIds);
      // A new array, so the one that subscribers received doesn't change later.
      this.#removedIds = [];
    }
    this.#pubSub.publish(EventType.DOM_CHANGE, notice);
  }
}
