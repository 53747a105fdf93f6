import { LogCollector } from '../log/LogCollector.ts';

/** Rejections carry such a record; the reason ends in `_REJECT`. */
export interface RejectReason {
  reason: string;
}

export interface DeferredConfig {
  /** Called with the reason when the deferred is cancelled while pending. */
  cfg_canceler?: (reason: unknown) => void;
  /** For a deferred that several callers share: none of them can cancel it for the others. */
  cfg_disable_cancel?: boolean;
}

interface Listener {
  settle(): void;
  report(update: unknown): void;
}

type Callback<Value, Result> = ((value: Value) => Result | PromiseLike<Result>) | null | undefined;

/**
 * A value that comes later. Unlike a promise it runs its callbacks synchronously: inside `resolve`
 * or `reject`, or inside `then` when it is already settled. It can also report progress and be
 * cancelled.
 */
export class Deferred<Value = void> {
  cfg_canceler: ((reason: unknown) => void) | undefined;
  cfg_disable_cancel: boolean;

  private state: 'pending' | 'resolved' | 'rejected' = 'pending';
  private isCancelled = false;
  private result: unknown;
  private listeners: Listener[] = [];

  constructor({ cfg_canceler, cfg_disable_cancel = false }: DeferredConfig = {}) {
    this.cfg_canceler = cfg_canceler;
    this.cfg_disable_cancel = cfg_disable_cancel;
  }

  static createResolvedDeferred(): Deferred;
  static createResolvedDeferred<Value>(value: Value): Deferred<Value>;
  static createResolvedDeferred(value?: unknown): Deferred<unknown> {
    return new Deferred<unknown>().resolve(value);
  }

  static createRejectedDeferred(error?: unknown): Deferred<never> {
    return new Deferred<never>().reject(error);
  }

  /**
   * With a value or promise alone, a deferred of it. With callbacks, a plain value goes straight to the first
   * one, and its result is returned as it is.
   */
  static when<Value>(value: Value | PromiseLike<Value>): Deferred<Value>;
  static when<Value, Result>(
    value: Value | PromiseLike<Value>,
    onResolved: (value: Value) => Result | Deferred<Result>,
    onRejected?: ((error: unknown) => Result | Deferred<Result>) | null,
    onProgress?: ((update: unknown) => unknown) | null,
  ): Result | Deferred<Result>;
  static when(
    value: unknown,
    ...callbacks: [
      onResolved?: Callback<unknown, unknown>,
      onRejected?: Callback<unknown, unknown>,
      onProgress?: ((update: unknown) => unknown) | null,
    ]
  ): unknown {
    if (isThenable(value)) {
      const deferred = value instanceof Deferred ? value : Deferred.wrapInnerDeferred(value);
      return callbacks.some(Boolean) ? deferred.then(...callbacks) : deferred;
    }
    if (callbacks.length === 0) return Deferred.createResolvedDeferred(value);
    const [onResolved] = callbacks;
    return onResolved ? onResolved(value) : value;
  }

  /**
   * Resolves with the results in the shape of `items` once all have resolved, and rejects with the
   * first rejection. Cancelling it cancels the items.
   */
  static all<Items extends readonly unknown[] | Record<string, unknown>>(
    items: Items,
  ): Deferred<{ -readonly [Key in keyof Items]: Awaited<Items[Key]> }> {
    type Results = { -readonly [Key in keyof Items]: Awaited<Items[Key]> };
    const entries = Object.entries(items);
    const results = (Array.isArray(items) ? [] : {}) as Record<string, unknown>;
    const combined = new Deferred<Results>({
      cfg_canceler(reason) {
        for (const [, item] of entries) if (item instanceof Deferred) item.cancel(reason);
      },
    });
    let awaited = entries.length;
    if (awaited === 0) return combined.resolve(results as Results);

    // Keeps the order of a table's keys, whichever item resolves first.
    for (const [key] of entries) results[key] = undefined;
    for (const [key, item] of entries) {
      if (combined.isFulfilled()) break;
      Deferred.when(item).then(
        (value) => {
          if (combined.isFulfilled()) return;
          results[key] = value;
          awaited -= 1;
          combined.progress(value);
          if (awaited === 0) combined.resolve(results as Results);
        },
        (error) => {
          combined.reject(error);
        },
      );
    }
    return combined;
  }

  /** A deferred that follows `inner` and that its consumers can't cancel. */
  static wrapInnerDeferred<Value>(inner: PromiseLike<Value>): Deferred<Value> {
    const wrapper = new Deferred<Value>({ cfg_disable_cancel: true });
    try {
      wrapper.follow(inner);
    } catch (e) {
      logException(e);
      wrapper.reject();
    }
    return wrapper;
  }

  /** Does nothing once the deferred is settled; neither do `reject`, `progress` and `cancel`. */
  resolve(value: Value): this {
    return this.settle('resolved', value);
  }

  reject(error?: unknown): this {
    return this.settle('rejected', error);
  }

  progress(update: unknown): this {
    if (!this.isFulfilled()) for (const listener of [...this.listeners]) listener.report(update);
    return this;
  }

  /**
   * Reaches back to the pending deferred at the start of the chain, or to the one that a callback
   * returned. From there the reason comes down the chain as a rejection.
   */
  cancel(reason?: unknown): void {
    if (this.isFulfilled() || this.cfg_disable_cancel) return;
    this.isCancelled = true;
    this.cfg_canceler?.(reason);
    this.reject(reason);
  }

  isFulfilled(): boolean {
    return this.state !== 'pending';
  }

  isResolved(): boolean {
    return this.state === 'resolved';
  }

  isRejected(): boolean {
    return this.state === 'rejected';
  }

  // biome-ignore lint/suspicious/noThenProperty: a deferred can be awaited like a promise.
  then<Resolved = Value, Recovered = never>(
    onResolved?: Callback<Value, Resolved>,
    onRejected?: Callback<unknown, Recovered>,
    onProgress?: ((update: unknown) => unknown) | null,
  ): Deferred<Resolved | Recovered> {
    const derived = new Deferred<Resolved | Recovered>({
      cfg_canceler: (reason) => this.cancel(reason),
    });
    const settle = () => {
      // It was cancelled, and this one was shared with others.
      if (derived.isFulfilled()) return;
      // The running step recovered from the cancellation. The steps after it must not start.
      if (derived.isCancelled && this.isResolved()) return;
      const callback = (this.isResolved() ? onResolved : onRejected) as Callback<
        unknown,
        Resolved | Recovered
      >;
      if (callback) derived.followCallback(() => callback(this.result));
      else derived.settle(this.state, this.result);
    };
    const report = (update: unknown) => {
      try {
        const passedOn = onProgress ? onProgress(update) : update;
        if (!onProgress || passedOn !== undefined) derived.progress(passedOn);
      } catch (e) {
        logException(e);
        derived.reject(e);
      }
    };
    if (this.isFulfilled()) settle();
    else this.listeners.push({ settle, report });
    return derived;
  }

  otherwise<Recovered>(onRejected: (error: unknown) => Recovered | PromiseLike<Recovered>) {
    return this.then(null, onRejected);
  }

  /** Runs the callback with the value or the error. The result is resolved in both cases. */
  always<Result>(callback: (valueOrError: unknown) => Result | PromiseLike<Result>) {
    return this.then(callback, callback);
  }

  private settle(state: 'pending' | 'resolved' | 'rejected', result: unknown): this {
    if (this.isFulfilled()) return this;
    this.state = state;
    this.result = result;
    this.cfg_canceler = undefined;
    const { listeners } = this;
    this.listeners = [];
    for (const listener of listeners) listener.settle();
    return this;
  }

  private followCallback(run: () => Value | PromiseLike<Value>): void {
    try {
      const result = run();
      if (!isThenable(result)) {
        this.resolve(result as Value);
      } else if (this.isFulfilled()) {
        // The callback itself had this chain cancelled.
        if (result instanceof Deferred) result.cancel(this.result);
      } else {
        if (result instanceof Deferred) this.cfg_canceler = (reason) => result.cancel(reason);
        this.follow(result as PromiseLike<Value>);
      }
    } catch (e) {
      logException(e);
      this.reject(e);
    }
  }

  private follow(source: PromiseLike<Value>): void {
    const callbacks = [
      (value: Value) => void this.resolve(value),
      (error: unknown) => void this.reject(error),
    ] as const;
    if (source instanceof Deferred)
      source.then(...callbacks, (update) => void this.progress(update));
    else source.then(...callbacks);
  }
}

function isThenable(value: unknown): value is PromiseLike<unknown> {
  return typeof (value as PromiseLike<unknown> | null | undefined)?.then === 'function';
}

function logException(e: unknown): void {
  console.warn(e);
  LogCollector.pushLog({ e });
}
