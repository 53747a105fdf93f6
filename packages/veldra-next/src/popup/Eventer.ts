/**
 * Keeps an array of listeners for each event name and calls them in the order of registration.
 * Arrays are replaced, not changed, so a running `emit` finishes with the list it started with. A
 * listener registered twice is called twice, and `off` removes one registration at a time.
 */
type Listener = (payload?: unknown) => void;

/** Calls listeners by the name of an event. */
export class Eventer {
  readonly #listeners = new Map<string, readonly Listener[]>();

  /** Returns how to unregister the listener. */
  on(name: string, listener: Listener): () => void {
    this.#listeners.set(name, [...(this.#listeners.get(name) ?? []), listener]);
    return () => this.off(name, listener);
  }

  off(name: string, listener: Listener): void {
    const listeners = this.#listeners.get(name) ?? [];
    const index = listeners.indexOf(listener);
    if (index < 0) return;
    if (listeners.length === 1) this.#listeners.delete(name);
    else this.#listeners.set(name, listeners.toSpliced(index, 1));
  }

  emit(name: string, payload?: unknown): void {
    for (const listener of this.#listeners.get(name) ?? []) {
      try {
        listener(payload);
      } catch (error) {
        console.error(error);
      }
    }
  }

  offAll(): void {
    this.#listeners.clear();
  }
}
