import { useLayoutEffect, useRef, useState } from 'react';

type ChangeHandler<Event, Extra> = (event: Event | null, extra?: Extra) => unknown;

/** The handler of changes, or also one of every selection, changed or not. */
export type ChangeHandlers<Event, Extra> =
  | ChangeHandler<Event, Extra>
  | readonly [onChange?: ChangeHandler<Event, Extra>, onSelect?: ChangeHandler<Event, Extra>];

/**
 * A value that the caller controls by passing `prop`, or leaves to the component. Returns the value
 * and the function that changes it, which stays the same.
 */
export function useDefaultProp<Value, Event = Value, Extra = unknown>(
  defaultProp: Value | undefined,
  prop: Value | null | undefined,
  onChangeProp?: ChangeHandlers<Event, Extra>,
  eventToValue: (event: Event) => Value = (event) => event as unknown as Value,
): [value: Value | undefined, change: (event?: Event | null, extra?: Extra) => void] {
  const [state, setState] = useState(defaultProp);
  const latest = useRef({ prop, state, onChangeProp, eventToValue });
  useLayoutEffect(() => {
    latest.current = { prop, state, onChangeProp, eventToValue };
  });

  const [change] = useState(() => (event?: Event | null, extra?: Extra) => {
    const { prop, state, onChangeProp, eventToValue } = latest.current;
    const [onChange, onSelect] =
      typeof onChangeProp === 'function' ? [onChangeProp] : (onChangeProp ?? []);
    const given = event ?? null;
    const isControlled = prop !== undefined;
    const report = (handler?: ChangeHandler<Event, Extra>) =>
      extra === undefined ? handler?.(given) : handler?.(given, extra);
    report(onSelect);
    const held: unknown = isControlled ? prop : state;
    if (held === (isControlled ? given : event) && extra === undefined) return;
    if (!isControlled) setState(given === null ? undefined : eventToValue(given));
    report(onChange);
  });

  return [prop === undefined ? state : (prop ?? undefined), change];
}
