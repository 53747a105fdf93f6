import type { EventInstance } from './types.ts';

/** Finds an occurrence by its own id, or the first one of a series by that of the series. */
export function findOccurrence(
  events: readonly EventInstance[],
  id: string | undefined,
): EventInstance | undefined {
  if (id === undefined) return undefined;
  return (
    events.find((event) => event.id === id) ??
    events
      .filter((event) => event.eventId === id)
      .reduce<EventInstance | undefined>(
        (first, event) => (first && first.start <= event.start ? first : event),
        undefined,
      )
  );
}
