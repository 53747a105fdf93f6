/*
 * Lays out and renders one day of the time grid. The day and the times of `min` and `max` give the
 * slot metrics, which turn event times into positions; the layout then places overlapping events
 * relative to each other. The selection box and the current time line are sibling components that
 * use the same metrics but hold their own state, so a drag or a passing minute doesn't render the
 * events again.
 */
import { useMemo, useRef } from 'react';
import type { Selection } from '../selection/Selection.ts';
import type { ViewProps } from '../types.ts';
import { overlaps } from '../utils/accessors.ts';
import * as dates from '../utils/dates.ts';
import { classNames } from '../utils/helpers.ts';
import { useNow } from '../utils/useNow.ts';
import { ColumnSelection } from './ColumnSelection.tsx';
import { layOutDayEvents } from './layOutDayEvents.ts';
import { TimeGridEvent } from './TimeGridEvent.tsx';
import { getTimeSlotMetrics, type TimeSlotMetrics } from './timeSlotMetrics.ts';
import { useInSightFirst } from './useInSightFirst.ts';

interface DayColumnProps<E> extends ViewProps<E> {
  /** Only their times of day count. */
  min: Date;
  max: Date;
  step: number;
  timeslots: number;
  /**
   * Set only for a column that belongs to an actual resource; it becomes the `resourceId` of a
   * selected slot.
   */
  resource?: unknown;
  isNow: boolean;
  isSelectedDay: boolean;
  eventOffset: number;
  /**
   * Shared by the columns of a grid, which can thus cancel a gesture in whichever column it runs.
   */
  engines: Set<Selection>;
}

/** The timed events of one day. `events` may hold those of other days, too. */
export function DayColumn<E>(props: DayColumnProps<E>) {
  const { date, min, max, step, timeslots, events, accessors, components } = props;
  const { eventContainerWrapper: EventContainerWrapper, dayWrapper: DayWrapper } = components;
  const column = useRef<HTMLDivElement>(null);

  // Memoized because the layout below depends on its identity: a new object on each render would
  // place all events anew each time. The same goes for `date`, `min` and `max`, which are compared
  // by reference.
  const slotMetrics = useMemo(
    () =>
      getTimeSlotMetrics({
        min: dates.merge(date, min),
        max: dates.merge(date, max),
        step,
        timeslots,
      }),
    [date, min, max, step, timeslots],
  );
  // The metrics double as the date range of the visible hours, so events of other days and those
  // wholly outside these hours are dropped before the layout.
  const placed = useMemo(
    () =>
      layOutDayEvents(
        events
          .filter((event) => overlaps(event, slotMetrics, accessors))
          .map((event) => {
            const { top, height } = slotMetrics.getRange(
              accessors.start(event),
              accessors.end(event),
            );
            return { event, top, height };
          }),
      ),
    [events, slotMetrics, accessors],
  );
  const mounted = useInSightFirst(placed, column, ({ event }) => accessors.id(event));

  // The event button reads these handlers under shorter names than the view's props have.
  const context = {
    ...props,
    onSelect: props.onSelectEvent,
    onDoubleClick: props.onDoubleClickEvent,
  };
  // A height in this style has no effect, since the one from the metrics is spread after it.
  const { className, style } = props.getters.dayProp(date);
  return (
    <DayWrapper value={date}>
      <div
        ref={column}
        style={{ ...style, height: slotMetrics.height }}
        className={classNames(
          'vsg-day-column',
          className,
          props.isNow && 'vsg-today',
          props.isSelectedDay && 'vsg-selected-day',
        )}
      >
        <EventContainerWrapper {...props} slotMetrics={slotMetrics}>
          {/* Another day replaces all events at once, which is cheaper than one by one. */}
          <div key={+date} className="vsg-events-container">
            {mounted.map((placement, index) => (
              <TimeGridEvent
                key={accessors.id(placement.event) ?? index}
                context={context}
                event={placement.event}
                placement={placement}
                slotMetrics={slotMetrics}
                eventOffset={props.eventOffset}
              />
            ))}
          </div>
        </EventContainerWrapper>
        <ColumnSelection {...props} column={column} slotMetrics={slotMetrics} />
        {props.isNow && <CurrentTimeIndicator {...props} slotMetrics={slotMetrics} />}
      </div>
    </DayWrapper>
  );
}

/**
 * A separate component so that the update each minute renders only this line and not the whole
 * column.
 */
function CurrentTimeIndicator({
  slotMetrics,
  getNow,
  localizer,
}: Pick<ViewProps<unknown>, 'getNow' | 'localizer'> & { slotMetrics: TimeSlotMetrics }) {
  const now = useNow('minute', getNow);
  // The end is exclusive: a column from 8:00 to 18:00 shows the line at 8:00 but no longer at
  // 18:00.
  if (now < slotMetrics.start || now >= slotMetrics.end) return null;
  return (
    <div
      role="img"
      aria-label={localizer.format(now, 'currentTimeFormat')}
      className="vsg-current-time-indicator"
      style={{ top: slotMetrics.positionOf(now) }}
    />
  );
}
