/*
 * Renders the selection box of one time column and reports the finished selection as dates.
 * `useSlotSelection` asks `slotAt` for the slot under the pointer and returns a span, which
 * `toSlots` turns into times and a position. The same conversion serves the box and
 * `onSelectSlot`, so what the user sees is what gets reported.
 */
import type { RefObject } from 'react';
import { getBoundsForNode, type Point } from '../selection/geometry.ts';
import type { Selection } from '../selection/Selection.ts';
import { type SlotSpan, useSlotSelection } from '../selection/useSlotSelection.ts';
import type { ViewProps } from '../types.ts';
import { scrollTowards } from './scrollTowards.ts';
import { minEventMinutes, type TimeSlotMetrics } from './timeSlotMetrics.ts';

interface ColumnSelectionProps<E> extends ViewProps<E> {
  column: RefObject<HTMLElement | null>;
  slotMetrics: TimeSlotMetrics;
  step: number;
  resource?: unknown;
  engines: Set<Selection>;
}

/** Selects time slots of a column and shows the box over them, without re-rendering its events. */
export function ColumnSelection<E>(props: ColumnSelectionProps<E>) {
  const { column, slotMetrics, step, localizer, getters } = props;
  const { slotCount, getDateForSlot } = slotMetrics;

  function slotAt(point: Point): number {
    if (!column.current) return -1;
    // Has to come before the measurement, so that the bounds include any scrolling it does.
    scrollTowards(column.current, point);
    return slotMetrics.slotAtPoint(point, getBoundsForNode(column.current));
  }

  function toSlots({ first, last }: SlotSpan) {
    // Widens a short span to the minimum length: with a step of 10, a minimum of 30 minutes would
    // turn one slot into 3.
    const count = Math.max(last - first + 1, Math.ceil(minEventMinutes / step));
    // A widened span may not run past the end, so it moves back: of 48 slots, a span at 47 that
    // needs 2 starts at 46.
    const from = Math.min(first, slotCount - count);
    const start = getDateForSlot(from);
    // An hour that the clocks skip has no length of its own.
    const { endDate: end, top, height } = slotMetrics.getRange(start, getDateForSlot(from + count));
    const between = Array.from({ length: count }, (_, index) => getDateForSlot(from + index));
    // Dates compare by identity, so duplicates are removed as numbers. The result includes `end`
    // as its last entry.
    const slots = [...new Set([...between, end].map(Number))]
      .filter((time) => time >= +start && time <= +end)
      .sort((a, b) => a - b)
      .map((time) => new Date(time));
    return { start, end, slots, top, height };
  }

  const span = useSlotSelection({
    container: () => column.current,
    selectable: props.selectable,
    longPressThreshold: props.longPressThreshold,
    engines: props.engines,
    slotCount,
    slotAt,
    onSelectStart: props.onStartSelect,
    onSelect(selected, action) {
      const { start, end, slots } = toSlots(selected);
      props.onSelectSlot?.({ slots, start, end, action, resourceId: props.resource });
    },
  });

  if (!span) return null;
  const { start, end, top, height } = toSlots(span);
  return (
    <div className="vsg-slot-selection" style={{ ...getters.selectingProp(), top, height }}>
      <span>{localizer.format({ start, end }, 'selectRangeFormat')}</span>
    </div>
  );
}
