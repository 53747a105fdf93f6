/*
 * Holds the controller's state in one Subject and gives plug-ins functions to read, write and
 * watch it. The constructor hands setState and getState to each initializer, collects the objects
 * that come back and writes them in a single call. Subscribers select a part of the state, and
 * isShallowEqual decides by default whether that part has changed.
 */
import { Subject, type SubscribeOptions } from '../model/index.ts';

/**
 * The state that plug-ins keep in the controller, one property for each. Plug-ins add the type of
 * theirs by declaration merging.
 */
export interface ControllerState {
  [slice: string]: unknown;
}

export type SetState = (
  state: Partial<ControllerState> | ((state: ControllerState) => Partial<ControllerState>),
  replace?: boolean,
) => void;
export type GetState = () => ControllerState;

export type StoreInitializer = (set: SetState, get: GetState) => object;

export function isShallowEqual(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  // A Map keeps its entries outside its own keys, so the key comparison below would not see them.
  if (one instanceof Map && other instanceof Map) {
    return one.size === other.size && [...one].every(([key, value]) => other.get(key) === value);
  }
  const keys = Object.keys(one);
  return (
    keys.length === Object.keys(other).length &&
    keys.every(
      (key) =>
        Object.hasOwn(other, key) && Object.is(Reflect.get(one, key), Reflect.get(other, key)),
    )
  );
}

/** The controller's store. Its functions can be passed on without it. */
export class StateMachine {
  readonly subject = new Subject<ControllerState>({});

  constructor({ storeInitializers }: { storeInitializers: readonly StoreInitializer[] }) {
    const state = storeInitializers.map((initialize) => initialize(this.setState, this.getState));
    // When two initializers return the same key, the later one wins.
    this.setState(Object.assign({}, ...state));
  }

  readonly getState: GetState = () => this.subject.data;

  readonly setState: SetState = (state, replace = false) => {
    this.subject.setData(typeof state === 'function' ? state(this.subject.data) : state, replace);
  };

  /**
   * The options are spread last, so a caller's equalityFn takes the place of the shallow
   * comparison.
   */
  readonly subscribe = <Part>(
    selector: (state: ControllerState) => Part,
    listener: (part: Part, previous: Part) => void,
    options: SubscribeOptions<Part> = {},
  ): (() => void) =>
    this.subject.subscribe(selector, listener, { equalityFn: isShallowEqual, ...options });
}
