export const minuteMs = 60_000;
export const dayMs = 24 * 60 * minuteMs;

export interface TimedEvent {
  id: string;
  start: number;
  end: number;
  allDay: boolean;
}

export interface ArrangedEvent<Event, Block> {
  event: Event;
  arrangedBlock: Block;
}

/** An event that ends as the view starts is not in it, unless it is a mere moment. */
export function isInView({ start, end }: TimedEvent, viewStart: number, viewEnd: number): boolean {
  return start < viewEnd && (end > viewStart || start >= viewStart);
}

/** Pairs each block with the first event of its id. */
export function pairWithEvents<Event extends TimedEvent>(events: readonly Event[]) {
  const byId = new Map(events.toReversed().map((event) => [event.id, event]));
  return <Block extends { id: string }>(blocks: readonly Block[]): ArrangedEvent<Event, Block>[] =>
    blocks.flatMap((arrangedBlock) => {
      const event = byId.get(arrangedBlock.id);
      return event ? { event, arrangedBlock } : [];
    });
}
