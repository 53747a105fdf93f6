import { type Accessors, overlaps, type RangeAccessors, rangeOf } from '../utils/accessors.ts';
import * as dates from '../utils/dates.ts';
import { type DateSlotMetrics, getRowRange } from './dateSlotMetrics.ts';

/** The part of an event that lies in one row. `left` and `right` are cell indexes, both included. */
export interface Segment<E> {
  event: E;
  left: number;
  right: number;
  span: number;
  continuesPrior: boolean;
  continuesAfter: boolean;
}

/** Returns nothing for an event outside the row. */
export function eventSegments<E>(
  event: E,
  { first, slots }: DateSlotMetrics,
  accessors: RangeAccessors<E>,
): Segment<E> | undefined {
  const range = rangeOf(event, accessors);
  const offset = dates.dayNumber(first);
  const from = dates.dayNumber(range.start) - offset;
  const to = dates.dayNumber(dates.lastInstant(range)) - offset;
  const left = Math.max(0, from);
  const right = Math.min(slots - 1, to);
  if (!(left <= right)) return undefined;
  const span = right - left + 1;
  return { event, left, right, span, continuesPrior: from < left, continuesAfter: to > right };
}

/** The segments of a row in display order: long events first, then all-day ones, then by start. */
export function getRowSegments<E>(
  events: readonly E[],
  metrics: DateSlotMetrics,
  accessors: Pick<Accessors<E>, 'start' | 'end' | 'allDay'>,
): Segment<E>[] {
  const range = getRowRange(metrics);
  const isAllDay = ({ event }: Segment<E>) => Number(!!accessors.allDay(event));
  return events
    .filter((event) => overlaps(event, range, accessors))
    .flatMap((event) => eventSegments(event, metrics, accessors) ?? [])
    .sort(
      (a, b) =>
        a.left - b.left ||
        b.span - a.span ||
        isAllDay(b) - isAllDay(a) ||
        accessors.start(a.event).getTime() - accessors.start(b.event).getTime(),
    );
}

/**
 * Stacks sorted segments into at most `maxRows` levels. If some don't fit, `ending` holds them
 * together with the last level, whose place it takes.
 */
export function eventLevels<E>(segments: readonly Segment<E>[], maxRows: number) {
  const levels: Segment<E>[][] = [];
  const extra: Segment<E>[] = [];
  for (const segment of segments) {
    const level = levels.find((placed) => (placed.at(-1)?.right ?? -1) < segment.left);
    if (level) level.push(segment);
    else if (levels.length < maxRows) levels.push([segment]);
    else extra.push(segment);
  }
  const ending = extra.length > 0 ? [...(levels.pop() ?? []), ...extra] : [];
  return { levels, ending };
}

/** In the last row, a segment stays visible only if it has its cells to itself. */
export function layOutEndingRow<E>(segments: readonly Segment<E>[], slots: number) {
  const counts = Array.from(
    { length: slots },
    (_, slot) => segments.filter((segment) => coversSlot(segment, slot)).length,
  );
  const visible = segments.filter(({ left, right }) =>
    counts.slice(left, right + 1).every((count) => count === 1),
  );
  const hiddenCounts = counts.map((count, slot) =>
    visible.some((segment) => coversSlot(segment, slot)) ? 0 : count,
  );
  return { visible, hiddenCounts };
}

const coversSlot = ({ left, right }: Segment<unknown>, slot: number) =>
  left <= slot && slot <= right;
