/*
 * Positions one event in its day column and labels it with its times. The placement supplies the
 * box in both directions, and the slot metrics tell whether the event goes on beyond the day,
 * which decides the label's format and the continuation flags of the button.
 */
import { NARROW_PERCENT } from '../constants.ts';
import { EventButton, type EventInteraction } from '../EventButton.tsx';
import type { DateLocalizer } from '../localizers/DateLocalizer.ts';
import { rangeOf } from '../utils/accessors.ts';
import type { DateRange } from '../utils/dates.ts';
import { classNames } from '../utils/helpers.ts';
import type { Placement } from './layOutDayEvents.ts';
import type { TimeSlotMetrics } from './timeSlotMetrics.ts';

/** The times of a range as far as they fall on one day. */
function getTimeLabel(
  range: DateRange,
  continuesEarlier: boolean,
  continuesLater: boolean,
  localizer: DateLocalizer,
): string {
  // Both flags must be tested together first, or a day in the middle of a long event would show an
  // end time. An event from 22:00 to 2:00 shows its start on the first day and its end on the
  // second.
  if (continuesEarlier && continuesLater) return localizer.messages.allDay;
  if (continuesEarlier) return localizer.format(range, 'eventTimeRangeEndFormat');
  return localizer.format(
    range,
    continuesLater ? 'eventTimeRangeStartFormat' : 'eventTimeRangeFormat',
  );
}

const toLength = (percent: number, pixels: number) =>
  pixels ? `calc(${percent}% + ${pixels}px)` : `${percent}%`;

interface TimeGridEventProps<E> {
  context: EventInteraction<E>;
  event: E;
  slotMetrics: TimeSlotMetrics;
  placement: Placement;
  /** Pixels per step of indentation. */
  eventOffset?: number;
  className?: string;
  /**
   * Makes the event inert and shows the time label even if a custom event component is in use.
   */
  isDragging?: boolean;
}

export function TimeGridEvent<E>(props: TimeGridEventProps<E>) {
  const { context, event, slotMetrics, placement, eventOffset = 0 } = props;
  const { top, height, left, width } = placement;
  const range = rangeOf(event, context.accessors);
  const continuesEarlier = slotMetrics.startsBeforeDay(range.start);
  const continuesLater = slotMetrics.startsAfterDay(range.end);
  // In pixels, shared between offset and width below so that the event stays within the column.
  // With 20 pixels, a left of 50 and a width of 50, the event starts at 50% + 10px and is 50% -
  // 10px wide, so its far edge remains at 100%.
  const indent = placement.indent * eventOffset;
  return (
    <div
      className={classNames(
        'vsg-time-event',
        props.className,
        event === context.selected && 'vsg-raised',
        width <= NARROW_PERCENT && 'vsg-narrow',
        placement.indent > 0 && 'vsg-indented',
      )}
      inert={props.isDragging}
      style={{
        top,
        height,
        insetInlineStart: toLength(left, indent * (1 - left / 100)),
        width: toLength(width, (-indent * width) / 100),
      }}
    >
      <EventButton
        type="time"
        context={context}
        event={event}
        height={height}
        width={width}
        continuesPrior={continuesEarlier}
        continuesAfter={continuesLater}
      >
        {(props.isDragging || !context.components.event) && (
          <span className="vsg-event-label">
            {getTimeLabel(range, continuesEarlier, continuesLater, context.localizer)}
          </span>
        )}
      </EventButton>
    </div>
  );
}
