/*
 * Listens on the document's body and passes on the events that come from outside one element. The
 * caller has to attach the returned reference to that element: while it is null, every event
 * counts as outside.
 */
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { elementContain } from './elements.ts';

/** Calls the handler for each press that isn't in the element of the returned reference. */
export function useClickOuterRef<Name extends keyof HTMLElementEventMap = 'mousedown'>(
  handler: (event: HTMLElementEventMap[Name]) => void,
  on = true,
  eventName: Name = 'mousedown' as Name,
): RefObject<HTMLElement | null> {
  const ref = useRef<HTMLElement>(null);
  // Sees the handler of the latest render, so a new handler doesn't make the effect attach its
  // listener again.
  const report = useEffectEvent((event: HTMLElementEventMap[Name]) => {
    const { target } = event;
    const isInside = target instanceof Element && elementContain(ref.current, target);
    if (!isInside) handler(event);
  });
  useEffect(() => {
    if (!on) return;
    const { body } = document;
    const listener = (event: HTMLElementEventMap[Name]) => report(event);
    body.addEventListener(eventName, listener);
    return () => body.removeEventListener(eventName, listener);
  }, [on, eventName]);
  return ref;
}
