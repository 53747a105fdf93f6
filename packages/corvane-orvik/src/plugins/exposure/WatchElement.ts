import type { Listener } from './Listener.ts';

/** Attributes of watched elements: their id, and whether they have been reported. */
export const AUTO_EXP_HASH_KEY = 'data-autolog-exp-id';
export const AUTO_EXP_STATUS = 'data-autolog-exp-status';

type Timer = ReturnType<typeof setTimeout>;

/** An element that listeners wait for. */
export class WatchElement {
  readonly dom: Element;
  readonly id: string;
  readonly listenerMap = new Map<string, Listener>();
  /** The observers that watch the element, by name. */
  readonly observerMap = new Map<string, IntersectionObserver>();
  /**
   * The observers in whose view the element is, and who waits there for how long it stays: it can
   * leave the view of one observer and stay in that of another.
   */
  readonly #views = new Map<string, Map<Listener, Timer>>();
  readonly #isDebug: boolean;
  #added: Listener[] = [];

  constructor(dom: Element, id: string, isDebug: boolean) {
    this.dom = dom;
    this.id = id;
    this.#isDebug = isDebug;
    dom.setAttribute(AUTO_EXP_HASH_KEY, id);
  }

  /** Returns whether the listener is new to the element. */
  addListener(listener: Listener): boolean {
    if (this.listenerMap.has(listener.token)) return false;
    this.listenerMap.set(listener.token, listener);
    this.#added.push(listener);
    return true;
  }

  removeListener(listener: Listener): void {
    this.listenerMap.delete(listener.token);
    for (const waiting of this.#views.values()) {
      clearTimeout(waiting.get(listener));
      waiting.delete(listener);
    }
    if (this.listenerMap.size === 0) this.clear();
  }

  /** Has the element observed for the listeners that were added since the last call. */
  watch(getIObserver: (listener: Listener) => IntersectionObserver): void {
    const added = this.#added.filter(({ token }) => this.listenerMap.has(token));
    this.#added = [];
    for (const listener of added) {
      const name = listener.observerName;
      if (!this.observerMap.has(name)) {
        const observer = getIObserver(listener);
        observer.observe(this.dom);
        this.observerMap.set(name, observer);
      } else if (this.#views.has(name)) {
        // The observer has nothing new to tell.
        this.#start(listener, name);
      }
    }
  }

  exposureStart(observerName: string): void {
    if (!this.#views.has(observerName)) this.#views.set(observerName, new Map());
    for (const listener of [...this.listenerMap.values()]) this.#start(listener, observerName);
  }

  exposureLeave(observerName: string): void {
    for (const timer of this.#views.get(observerName)?.values() ?? []) clearTimeout(timer);
    this.#views.delete(observerName);
  }

  /** Ends all that holds the element. */
  clear(): void {
    for (const observer of this.observerMap.values()) observer.unobserve(this.dom);
    this.observerMap.clear();
    for (const name of [...this.#views.keys()]) this.exposureLeave(name);
  }

  #start(listener: Listener, observerName: string): void {
    const { duration } = listener.config;
    if (!duration) {
      this.#report(listener);
      return;
    }
    const waiting = this.#views.get(observerName);
    if (listener.observerName !== observerName || !waiting || waiting.has(listener)) return;
    const timer = setTimeout(() => {
      if (this.dom.isConnected && this.dom.checkVisibility()) this.#report(listener);
      else this.exposureLeave(observerName);
    }, duration);
    waiting.set(listener, timer);
  }

  #report(listener: Listener): void {
    const isRepeatable = this.#isDebug && listener.config.every === true;
    this.dom.setAttribute(AUTO_EXP_STATUS, 'reported');
    if (!isRepeatable) this.removeListener(listener);
    listener.report(this.dom, isRepeatable);
  }
}
