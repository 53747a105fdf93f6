import { EVENT_CLASS } from 'pall-calendar';
import { type RefObject, useEffect, useState } from 'react';

const eventSelector = `.${EVENT_CLASS}, .schedule-row`;

type FindNode = (event: { id: string }) => HTMLElement | undefined;

function createEventFocus(findNode: FindNode) {
  let focused: HTMLElement | undefined;
  let focusedId = '';
  let events: HTMLElement[] = [];

  /** Focuses the event that had the focus last or, if it is gone, the next one that is left. */
  function restore(): void {
    const index = focused ? events.indexOf(focused) : 0;
    const nearest = [...events.slice(index), ...events.slice(0, index).reverse()];
    // An event that has moved to another day has a new element.
    const current = focused?.isConnected ? focused : findNode({ id: focusedId });
    const target = current ?? nearest.find((event) => event.isConnected);
    target?.focus({ preventScroll: true });
  }

  /** Restores the focus whenever the event that has it is removed. Returns a stop function. */
  function follow(parent: HTMLElement): () => void {
    const observer = new MutationObserver(() => {
      if (!focused?.isConnected && document.activeElement === document.body) restore();
    });
    function handleFocus({ target }: FocusEvent) {
      observer.disconnect();
      const event = target instanceof HTMLElement && target.matches(eventSelector) && target;
      if (!event || !parent.contains(event)) return;
      focused = event;
      focusedId =
        (event.querySelector<HTMLElement>('[data-event-id]') ?? event).dataset.eventId ?? '';
      events = [...parent.querySelectorAll<HTMLElement>(eventSelector)];
      observer.observe(parent, { childList: true, subtree: true });
    }
    document.addEventListener('focusin', handleFocus);
    return () => {
      observer.disconnect();
      document.removeEventListener('focusin', handleFocus);
    };
  }

  return { restore, follow };
}

/** Keeps the focus among the events when one is removed, for example because the user deletes it. */
export function useEventFocus(parentRef: RefObject<HTMLElement | null>, findNode: FindNode) {
  const [eventFocus] = useState(() => createEventFocus(findNode));
  useEffect(
    () => (parentRef.current ? eventFocus.follow(parentRef.current) : undefined),
    [eventFocus, parentRef],
  );
  return eventFocus;
}
