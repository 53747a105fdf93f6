export interface ReactiveModelOptions<Stored, Shown> {
  initValue: Stored;
  /** Makes what readers see of what is stored. Without it, they see the stored value itself. */
  modelTransformer?: (stored: Stored) => Shown;
}

/**
 * Owns one piece of data that views show: it keeps the data current and tells its listeners of
 * each change. A subclass never changes the stored record but builds the next one and sets that.
 */
export abstract class ReactiveModel<Stored, Shown = Stored> {
  /**
   * Whether the model stops as soon as nobody listens. One that a cache or its SDK keeps for later
   * readers sets this to false.
   */
  isDropFromCache = true;

  readonly #transform: (stored: Stored) => Shown;
  readonly #updateListeners = new Set<(value: Shown) => void>();
  readonly #completeListeners = new Set<() => void>();
  #stored: Stored;
  #shown: { value: Shown } | undefined;
  #hasCompleted = false;

  constructor({ initValue, modelTransformer }: ReactiveModelOptions<Stored, Shown>) {
    this.#stored = initValue;
    // Without a transformer, both types are the same one.
    this.#transform = modelTransformer ?? ((stored) => stored as unknown as Shown);
  }

  /** Ends whatever the model reacts to; its last value stays readable. */
  abstract deactivate(): void;

  /** The value as it was last stored. */
  get originValue(): Stored {
    return this.#stored;
  }

  /** The value as readers see it; the same instance until the next one is stored. */
  get value(): Shown {
    this.#shown ??= { value: this.#transform(this.#stored) };
    return this.#shown.value;
  }

  /** Replaces the whole stored value and tells every listener, even of an equal one. */
  setValue(next: Stored): void {
    this.#stored = next;
    this.#shown = undefined;
    for (const listener of this.#updateListeners) listener(this.value);
  }

  /** Calls the listener with each new value; returns an unsubscribe function. */
  onUpdate(listener: (value: Shown) => void): () => void {
    // A wrapper of its own for each subscription, so that two may share one function.
    const subscription = (value: Shown) => listener(value);
    this.#updateListeners.add(subscription);
    return () => {
      if (this.#updateListeners.delete(subscription)) this.#stopWhenUnused();
    };
  }

  /** Whether the work that the model stands for has come to its end. */
  get isComplete(): boolean {
    return this.#hasCompleted;
  }

  /** Calls the listener when the model completes; returns an unsubscribe function. */
  onComplete(listener: () => void): () => void {
    const subscription = () => listener();
    this.#completeListeners.add(subscription);
    return () => {
      this.#completeListeners.delete(subscription);
    };
  }

  /** Called by a cache that lets the model go: it stops once its last listener has left. */
  dropFromCache(): void {
    this.isDropFromCache = true;
    this.#stopWhenUnused();
  }

  protected complete(): void {
    if (this.#hasCompleted) return;
    this.#hasCompleted = true;
    for (const listener of this.#completeListeners) listener();
  }

  #stopWhenUnused(): void {
    // A view that takes the place of another subscribes right after that one has left.
    queueMicrotask(() => {
      if (this.isDropFromCache && this.#updateListeners.size === 0) this.deactivate();
    });
  }
}
