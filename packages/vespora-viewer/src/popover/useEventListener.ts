/*
 * Binds a listener to an event target for as long as the component is mounted, with the window as
 * the default. The target may be given directly, as a ref or as a function.
 */
import { type RefObject, useEffect, useEffectEvent } from 'react';

type Resolved = EventTarget | null | undefined;
type Target = Resolved | RefObject<Resolved> | (() => Resolved);

export function getTargetElement(target: Target, defaultElement: EventTarget): Resolved {
  if (!target) return defaultElement;
  if (typeof target === 'function') return target();
  return 'current' in target ? target.current : target;
}

interface ListenerOptions extends Omit<AddEventListenerOptions, 'signal'> {
  /** The window unless given. */
  target?: Target;
}

/** A new `handler` takes effect without binding again. */
export function useEventListener<Name extends keyof WindowEventMap>(
  eventName: Name,
  handler: (event: WindowEventMap[Name]) => void,
  { target, capture, once, passive }: ListenerOptions = {},
): void {
  const latest = useEffectEvent(handler);
  // Resolves the target inside the effect, because a ref to an element is only filled after the
  // commit. A function written inline as `target` is new on each render and so binds again each
  // time.
  useEffect(() => {
    const element = getTargetElement(target, window);
    if (!element?.addEventListener) return;
    const listener = (event: Event) => latest(event as WindowEventMap[Name]);
    element.addEventListener(eventName, listener, { capture, once, passive });
    // Removal only matches a listener with the same `capture` value; `once` and `passive` play no
    // part in it.
    return () => element.removeEventListener(eventName, listener, { capture });
  }, [eventName, target, capture, once, passive]);
}
