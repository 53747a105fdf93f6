/**
 * Hands data to subscribers, synchronously and in two ways. Event and replay subjects push each
 * value to a linked list of observers, and the replay kind also keeps recent values for those who
 * come later. `Subject` instead holds a state object and calls a listener only when the part it
 * selects has changed.
 */
export type Observer<Data> = (data: Data) => void;

export interface Subscription {
  unsubscribe(): void;
}

/**
 * Links in both directions let an observer leave without a search through the list.
 */
interface Link<Data> {
  observer: Observer<Data>;
  next: Link<Data> | undefined;
  previous: Link<Data> | undefined;
}

/** Calls the latest subscriber first. Observers may unsubscribe while it does. */
export class Observable<Data> {
  #head: Link<Data> | undefined;

  subscribe(observer: Observer<Data>): Subscription {
    const link: Link<Data> = { observer, next: this.#head, previous: undefined };
    if (this.#head) this.#head.previous = link;
    this.#head = link;
    let isSubscribed = true;
    return {
      unsubscribe: () => {
        // A second call must do nothing: the neighbours remembered here may be outdated, and
        // joining them again would damage the list.
        if (!isSubscribed) return;
        isSubscribed = false;
        if (link.previous) link.previous.next = link.next;
        else this.#head = link.next;
        // The removed link keeps its own `next`, so a running pass that stands on it still finds
        // its way on.
        if (link.next) link.next.previous = link.previous;
      },
    };
  }

  protected onData(data: Data): void {
    // New links go in front of the head, so an observer added during the pass isn't reached by it.
    for (let link = this.#head; link; link = link.next) link.observer(data);
  }
}

export class EventSubject<Data> extends Observable<Data> {
  next(data: Data): void {
    this.onData(data);
  }
}

/** A late subscriber first gets the last values. */
export class ReplaySubject<Data> extends Observable<Data> {
  readonly #max: number;
  #kept: readonly Data[] = [];

  constructor(max = 1) {
    super();
    // At least one, because `slice(-0)` would keep the whole array.
    this.#max = Math.max(max, 1);
  }

  override subscribe(observer: Observer<Data>): Subscription {
    const subscription = super.subscribe(observer);
    // Oldest first, and before the caller holds the subscription.
    for (const data of this.#kept) observer(data);
    return subscription;
  }

  next(data: Data): void {
    this.onData(data);
    // With a maximum of 2, the values 1, 2 and 3 leave 2 and 3. The array is new each time, so a
    // replay in progress isn't disturbed.
    this.#kept = [...this.#kept, data].slice(-this.#max);
  }
}

export interface SubscribeOptions<Part> {
  equalityFn?: (a: Part, b: Part) => boolean;
  fireImmediately?: boolean;
}

/** A state whose subscribers hear only of the part that they select. */
export class Subject<State extends object> {
  #data: State;
  /** With what each of them selects. */
  readonly #listeners = new Map<(state: State) => void, (state: State) => unknown>();

  constructor(initialState: State) {
    this.#data = initialState;
  }

  get data(): State {
    return this.#data;
  }

  setData(partial: Partial<State>, replace = false): void {
    this.#data = replace ? (partial as State) : { ...this.#data, ...partial };
    if (this.#listeners.size === 0) return;
    // The copy fixes who is called: listeners added meanwhile wait for the next change.
    for (const listener of [...this.#listeners.keys()]) listener(this.#data);
  }

  /** Whether what a subscriber selects depends on this part of the state. */
  isFollowed(name: keyof State): boolean {
    let isRead = false;
    const probe = new Proxy(this.#data, {
      get: (state, key) => {
        isRead ||= key === name;
        return Reflect.get(state, key);
      },
    });
    // Runs the selectors on the current state, and only reads of its top-level properties count.
    for (const select of this.#listeners.values()) select(probe);
    return isRead;
  }

  subscribe<Part>(
    selector: (state: State) => Part,
    listener: (part: Part, previous: Part) => void,
    { equalityFn = Object.is, fireImmediately = false }: SubscribeOptions<Part> = {},
  ): () => void {
    let current = selector(this.#data);
    const update = (state: State) => {
      const part = selector(state);
      if (equalityFn(part, current)) return;
      const previous = current;
      // Set before the listener runs, so that a `setData` within it compares with the new part.
      current = part;
      listener(part, previous);
    };
    // The key is a new function each time, so one listener can subscribe more than once.
    this.#listeners.set(update, selector);
    if (fireImmediately) listener(current, current);
    return () => {
      this.#listeners.delete(update);
    };
  }
}
