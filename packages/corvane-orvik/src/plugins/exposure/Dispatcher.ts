/*
 * Joins exposure listeners to the elements they select and to the intersection observers that see
 * those elements. A change of listeners or of the document leads to a scan that pairs elements
 * with listeners; a new pair is announced on the bus, and a throttled pass then attaches the
 * elements to observers. Observer entries find their way back through the id attribute, which is
 * the key of `watchElemetMap`, and start or end the waiting in the `WatchElement`. Because the bus
 * delivers in a microtask, no step runs inside the one that triggered it.
 */
import { DOMWatcher } from './DOMWatcher.ts';
import {
  DEFAULT_THRESHOLD,
  findConfigError,
  getListenerToken,
  Listener,
  type ListenerConfig,
} from './Listener.ts';
import { EventType, type PubSub } from './PubSub.ts';
import { AUTO_EXP_HASH_KEY, AUTO_EXP_STATUS, WatchElement } from './WatchElement.ts';

/**
 * Listeners added at 0, 10 and 25 ms share one scan, requested at 30 ms.
 */
const addThrottleMs = 30;
const watchThrottleMs = 50;

export interface ExposureConfig {
  debug?: boolean;
  /** Attributes that decide which elements the listeners select. */
  attributes?: readonly string[];
}

export interface DispatcherContext {
  globalConfig: ExposureConfig;
  /** How many listeners each selector has had. */
  cacheSelectorNameMap: Map<string, number>;
  pubSub: PubSub;
}

function errorLogger(error: unknown): void {
  console.error('[ORVIK] exposure', error);
}

/** Finds the elements of all listeners, and tells each listener once of each that came into view. */
export class Dispatcher {
  readonly watchElemetMap = new Map<string, WatchElement>();
  readonly listenerMap = new Map<string, Listener>();
  /** One for each threshold. */
  readonly observerMap = new Map<string, IntersectionObserver>();
  readonly #context: DispatcherContext;
  readonly #domWatcher: DOMWatcher;
  #isThrottling = false;
  #isAddThrottling = false;
  #idCount = 0;

  constructor(context: DispatcherContext) {
    this.#context = context;
    const { pubSub, globalConfig } = context;
    const { attributes = [] } = globalConfig;
    this.#domWatcher = new DOMWatcher(pubSub, { attributes });
    // Handlers are looked up at delivery, so anything published on the bus during this call still
    // reaches the subscriptions below.
    this.#domWatcher.start();
    const update = () => this.updateElementSub();
    pubSub.subscribe(EventType.EXP_CONFIG_CHANGE, update);
    pubSub.subscribe(EventType.DOM_CHANGE, update);
    pubSub.subscribe(EventType.EXP_WATCH_CHANGE, () => this.onWatchMapChange());
    pubSub.subscribe(EventType.DOM_REMOVE, () => this.handleDOMRemove());
  }

  /** Returns the listener's token; nothing for a configuration that can't be used. */
  addExposureListener(config: ListenerConfig): string | undefined {
    // Checked before a token is made, so a refused configuration doesn't raise its selector's
    // count.
    const error = findConfigError(config);
    if (error) {
      errorLogger(error);
      return undefined;
    }
    const token = getListenerToken(config, this.#context.cacheSelectorNameMap);
    this.listenerMap.set(token, new Listener(config, token));
    this.#scheduleUpdate();
    return token;
  }

  removeExposureListener(token: string): void {
    const listener = this.listenerMap.get(token);
    if (!listener) return;
    this.listenerMap.delete(token);
    // The element cancels the listener's timer and, when no listener is left, stops being
    // observed; only then is its record dropped. The id attribute stays on the node and is taken
    // up again by `#getWatchElement`.
    for (const [id, element] of this.watchElemetMap) {
      element.removeListener(listener);
      if (element.listenerMap.size === 0) this.watchElemetMap.delete(id);
    }
  }

  /** Starts anew with all elements, so that those in view are reported again. */
  reset(): void {
    this.#domWatcher.stop();
    for (const element of this.watchElemetMap.values()) {
      element.clear();
      element.dom.removeAttribute(AUTO_EXP_HASH_KEY);
      element.dom.removeAttribute(AUTO_EXP_STATUS);
    }
    this.watchElemetMap.clear();
    // Has to precede the scheduled scan, which skips whatever a listener has already reported.
    for (const listener of this.listenerMap.values()) listener.forgetReported();
    this.#domWatcher.start();
    this.#scheduleUpdate();
  }

  updateElementSub(): void {
    let isChanged = false;
    for (const listener of this.listenerMap.values()) {
      for (const element of listener.getElements()) {
        // Reporting normally takes the listener off the element, so without this check the next
        // scan would add it again.
        if (!listener.needReport(element)) continue;
        // The call stands left of `||` because it must run for each pair; the other way round, the
        // first new pair would keep all later ones from being added.
        isChanged = this.#getWatchElement(element).addListener(listener) || isChanged;
      }
    }
    if (isChanged) this.#context.pubSub.publish(EventType.EXP_WATCH_CHANGE);
  }

  onWatchMapChange(): void {
    // A change during the wait needs no timer of its own: the pending one reads the map when it
    // fires.
    if (this.#isThrottling) return;
    this.#isThrottling = true;
    setTimeout(() => {
      this.#isThrottling = false;
      for (const element of this.watchElemetMap.values()) {
        element.watch((listener) => this.getIObserver(listener));
      }
    }, watchThrottleMs);
  }

  /** Forgets elements that have left the document, also those inside others that did. */
  handleDOMRemove(): void {
    for (const element of this.watchElemetMap.values()) {
      // Read at delivery, so a node taken out and put back by then keeps its record and its
      // timers.
      if (!element.dom.isConnected) this.clearWatchElement(element);
    }
  }

  clearWatchElement(element: WatchElement): void {
    element.clear();
    this.watchElemetMap.delete(element.id);
  }

  /**
   * Listeners with equal thresholds share an observer: 0.5 and no threshold both give `io_base`,
   * 0.8 gives `io_v_0.8`. The name goes along with each entry, since an element can be in view for
   * one threshold and not for another.
   */
  getIObserver({ observerName, config }: Listener): IntersectionObserver {
    const known = this.observerMap.get(observerName);
    if (known) return known;
    const observer = new IntersectionObserver(
      (entries) => {
        for (const entry of entries) this.handleDomExposureChange(entry, observerName);
      },
      { threshold: config.threshold ?? DEFAULT_THRESHOLD },
    );
    this.observerMap.set(observerName, observer);
    return observer;
  }

  handleDomExposureChange(
    { target, isIntersecting }: Pick<IntersectionObserverEntry, 'target' | 'isIntersecting'>,
    observerName: string,
  ): void {
    const element = this.watchElemetMap.get(target.getAttribute(AUTO_EXP_HASH_KEY) ?? '');
    // A copy carries the id of its original.
    if (element?.dom !== target) return;
    if (isIntersecting) element.exposureStart(observerName);
    else element.exposureLeave(observerName);
  }

  #getWatchElement(element: Element): WatchElement {
    const ownId = element.getAttribute(AUTO_EXP_HASH_KEY);
    const known = ownId ? this.watchElemetMap.get(ownId) : undefined;
    if (known?.dom === element) return known;
    // An element whose record was dropped gets its old id back. A copy of element 3 also carries
    // 3, but that record belongs to the original, so the copy takes the next number and its
    // attribute is overwritten.
    const id = ownId && !known ? ownId : `${++this.#idCount}`;
    const created = new WatchElement(element, id, this.#context.globalConfig.debug === true);
    this.watchElemetMap.set(id, created);
    return created;
  }

  #scheduleUpdate(): void {
    if (this.#isAddThrottling) return;
    this.#isAddThrottling = true;
    setTimeout(() => {
      // Cleared before publishing, so that a listener added from now on gets a scan of its own.
      this.#isAddThrottling = false;
      this.#context.pubSub.publish(EventType.EXP_CONFIG_CHANGE);
    }, addThrottleMs);
  }
}
