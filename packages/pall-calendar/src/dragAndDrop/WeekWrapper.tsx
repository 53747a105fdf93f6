/*
 * Makes a row of days a drop target. The horizontal position of the pointer picks a day, and moves
 * and resizes are computed from the event's own times and that day. The part of the preview that
 * falls into this row is drawn as a single segment on top of the row's content.
 */
import { useRef } from 'react';
import { getRowRange } from '../row/dateSlotMetrics.ts';
import { EventRow } from '../row/EventRow.tsx';
import { eventSegments } from '../row/eventLevels.ts';
import { getBoundsForNode, getSlotAtX, type Point } from '../selection/geometry.ts';
import type { WeekWrapperProps } from '../types.ts';
import { rangeOf } from '../utils/accessors.ts';
import * as dates from '../utils/dates.ts';
import { dragAccessors, getPreviewContext } from './common.tsx';
import { useDropArea } from './draggable.ts';
import { eventTimes, moveByDays, resizeToDay, toWholeDays } from './previewRanges.ts';

/** Moves and stretches events by whole days, and renders this row's part of the preview. */
export function WeekWrapper<E extends object>(props: WeekWrapperProps<E>) {
  const { slotMetrics, accessors, isAllDay = false, rtl = false } = props;
  const element = useRef<HTMLDivElement>(null);

  function dateAt({ x }: Point): Date {
    if (!element.current) return slotMetrics.first;
    const slot = getSlotAtX(getBoundsForNode(element.current), x, rtl, slotMetrics.slots);
    return slotMetrics.getDateForSlot(slot);
  }

  const preview = useDropArea<E>({
    type: 'date',
    element,
    isAllDay,
    resourceId: props.resourceId,
    isEnabled: props.eventsInView,
    range: getRowRange(slotMetrics),
    dateAt,
    rangeOf: (event) => rangeOf(event, accessors),
    handleMove({ event, origin, grabbedAt }, point) {
      const day = dateAt(point);
      // An event from a time column loses its times and fills the day it is dropped on.
      if (origin.type === 'time') return { start: day, end: dates.dayAfter(day) };
      const moved = moveByDays(rangeOf(event, accessors), grabbedAt, day);
      // A timed event becomes all-day only once it leaves the day it was grabbed on; dragged back,
      // it has its old range again and the drop reports nothing. Moved by a day, Monday 22:00 to
      // Tuesday 02:00 becomes all of Tuesday and Wednesday.
      const becomesAllDay = isAllDay && !accessors.allDay(event) && !dates.eq(day, grabbedAt);
      return becomesAllDay ? toWholeDays(moved) : moved;
    },
    // Uses `eventTimes` so that an event without length at Monday 0:00 counts as all of Monday.
    // Stretched left to Sunday, it then still includes Monday.
    handleResize: (event, direction, point) =>
      resizeToDay(eventTimes(event, accessors), direction, dateAt(point)),
  });

  const segment = preview && eventSegments<E>(preview, slotMetrics, dragAccessors);
  return (
    <div ref={element} className="vsg-addons-dnd-row-body">
      {props.children}
      {segment && (
        <div inert>
          <EventRow
            className="vsg-addons-dnd-drag-row"
            context={getPreviewContext(props)}
            segments={[segment]}
          />
        </div>
      )}
    </div>
  );
}
