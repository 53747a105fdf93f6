/*
 * Makes a time column a drop target. The controller asks the area under the pointer for a range;
 * here the pointer becomes a slot, and the slot becomes a new range for the event. The resulting
 * preview comes back from `useDropArea` and is drawn over the column's own events, across its full
 * width.
 */
import { useRef } from 'react';
import { getBoundsForNode, type Point } from '../selection/geometry.ts';
import { scrollTowards } from '../timeGrid/scrollTowards.ts';
import { TimeGridEvent } from '../timeGrid/TimeGridEvent.tsx';
import type { EventContainerWrapperProps } from '../types.ts';
import { rangeOf } from '../utils/accessors.ts';
import { getPreviewContext } from './common.tsx';
import { useDropArea } from './draggable.ts';
import { moveBySlots, moveToSlot, resizeToSlot } from './previewRanges.ts';

/** Moves and resizes events by time slots, and renders this column's part of the preview. */
export function EventContainerWrapper<E extends object>(props: EventContainerWrapperProps<E>) {
  const { slotMetrics, accessors } = props;
  const element = useRef<HTMLDivElement>(null);

  // Scrolls first and measures afterwards, because scrolling moves the column and bounds taken
  // earlier would give the wrong slot.
  function followPointer(point: Point) {
    if (!element.current) throw new Error('The column is not mounted.');
    scrollTowards(element.current, point);
    return getBoundsForNode(element.current);
  }
  const dateAt = (point: Point) =>
    slotMetrics.getDateForSlot(slotMetrics.slotAtPoint(point, followPointer(point)));

  const preview = useDropArea<E>({
    type: 'time',
    element,
    isAllDay: false,
    resourceId: props.resource,
    isEnabled: true,
    range: slotMetrics,
    dateAt,
    rangeOf: (event) => rangeOf(event, accessors),
    // Within time columns the event keeps its offset from the pointer: held at 10:00 and moved to
    // 11:30, one that starts at 9:30 starts at 11:00. An event from a date row has no such offset,
    // so it starts at the slot itself.
    handleMove({ event, origin, grabbedAt }, point) {
      const range = rangeOf(event, accessors);
      return origin.type === 'time'
        ? moveBySlots(range, grabbedAt, dateAt(point))
        : moveToSlot(range, !!accessors.allDay(event), dateAt(point));
    },
    // LEFT and RIGHT give undefined here, and the controller then keeps the preview it has.
    handleResize(event, direction, point) {
      const slot = slotMetrics.closestSlotFromPoint(point, followPointer(point));
      return resizeToSlot(rangeOf(event, accessors), direction, slot, slotMetrics);
    },
  });

  return (
    <div ref={element} className="vsg-addons-dnd-column">
      {props.children}
      {preview && (
        <TimeGridEvent<E>
          isDragging
          className="vsg-addons-dnd-drag-preview"
          context={getPreviewContext(props)}
          event={preview}
          slotMetrics={slotMetrics}
          placement={{
            ...slotMetrics.getRange(preview.start, preview.end),
            indent: 0,
            left: 0,
            width: 100,
          }}
        />
      )}
    </div>
  );
}
