/*
 * Splits the events between the all-day header and the day columns, and renders one column per
 * resource and day beside a gutter with the times. The header and the content are separate
 * elements, so the gutter's measured width and the horizontal scroll position are passed from the
 * content to the header. The columns register their selection engines in a shared set, through
 * which the grid can cancel a running gesture. Missing time options get defaults here, so the
 * columns and the gutter use the same values.
 */
import { type UIEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { Selection } from '../selection/Selection.ts';
import type { EventHandler, SlotAction, ViewProps } from '../types.ts';
import * as dates from '../utils/dates.ts';
import { Resources } from '../utils/Resources.ts';
import { useResizeObserver } from '../utils/useResizeObserver.ts';
import { useViewLifecycle } from '../utils/useViewLifecycle.ts';
import { DayColumn } from './DayColumn.tsx';
import { TimeGridHeader } from './TimeGridHeader.tsx';
import { TimeGridRoot } from './TimeGridRoot.ts';
import { TimeGutter } from './TimeGutter.tsx';
import { useContentScroll } from './useContentScroll.ts';

/**
 * One shared array, because a new one on each render would defeat the memoized layout of a column
 * without events.
 */
const noEvents: readonly never[] = [];

/** Derived anew when the time zone changes. */
function useDefaultTimes() {
  // Computed on every render but as a number, so the memo below holds until the local midnight
  // itself shifts.
  const midnight = dates.startOf(new Date(Date.UTC(2000, 0)), 'day').getTime();
  return useMemo(() => {
    const min = new Date(midnight);
    const at = (hours: number, minutes: number) => dates.atMinutes(min, hours * 60 + minutes);
    return { min, max: at(23, 59), scrollToTime: at(7, 30) };
  }, [midnight]);
}

export interface TimeGridProps<E> extends Omit<ViewProps<E>, 'date'> {
  range: readonly Date[];
  selectedDate: Date;
  /** Pixels by which an event is indented over a longer one. */
  eventOffset: number;
}

/** Days as columns over the hours, with an all-day row above them. */
export function TimeGrid<E>(props: TimeGridProps<E>) {
  const { range, events, accessors, showMultiDayTimes, selectedDate } = props;
  const defaults = useDefaultTimes();
  const { min = defaults.min, max = defaults.max, scrollToTime = defaults.scrollToTime } = props;
  const slotOptions = { min, max, step: props.step ?? 30, timeslots: props.timeslots ?? 2 };
  const content = useRef<HTMLDivElement>(null);
  const scrollRef = useRef<HTMLDivElement>(null);
  const gutter = useRef<HTMLDivElement>(null);
  // Created once and changed in place, so that registering an engine causes no render.
  const [engines] = useState(() => new Set<Selection>());
  useViewLifecycle(props);

  const [gutterWidth, setGutterWidth] = useState<number>();
  const measureGutter = () => setGutterWidth(gutter.current?.getBoundingClientRect().width);
  // Measures before the first paint, so the header doesn't visibly jump into line; the observer
  // then follows later changes.
  useLayoutEffect(measureGutter, []);
  useResizeObserver(gutter, measureGutter);
  const overflow = useContentScroll(content, { firstDay: range[0], min, max, scrollToTime });

  const resources = useMemo(
    () => Resources(props.resources, accessors),
    [props.resources, accessors],
  );
  const { allDayEvents, timedEvents } = useMemo(() => {
    // Compares full times, not calendar days: from Monday 10:00, an event lasts a day if it ends
    // on Tuesday at 10:00, but not at 9:59.
    const lastsADay = (event: E) =>
      accessors.end(event) >= dates.add(accessors.start(event), 1, 'day');
    const { allDay = [], timed = [] } = Object.groupBy(events, (event) =>
      accessors.allDay(event) || (!showMultiDayTimes && lastsADay(event)) ? 'allDay' : 'timed',
    );
    // Only timed events are grouped by resource here; the header receives the all-day ones as a
    // flat list.
    return { allDayEvents: allDay, timedEvents: resources.groupEvents(timed) };
  }, [events, accessors, showMultiDayTimes, resources]);

  function clearSelection() {
    // An engine without a gesture in progress ignores this, so it is fine to call it on all of
    // them.
    for (const engine of engines) engine.cancel();
  }

  const handleSelectAlldayEvent: EventHandler<E> = (event, click) => {
    // Comes first so that the columns have dropped their selection by the time the owner hears of
    // the event.
    clearSelection();
    props.onSelectEvent?.(event, click);
  };

  function handleSelectAllDaySlot(slots: Date[], action: SlotAction, resourceId: unknown) {
    // `end` is the last selected day itself, so for a single slot it equals `start`. Without slots
    // nothing is reported.
    const [start, end] = [slots[0], slots.at(-1)];
    if (start && end) props.onSelectSlot?.({ allDay: true, slots, start, end, action, resourceId });
  }

  function handleScroll({ currentTarget }: UIEvent) {
    // The content is the element the user scrolls; the header only follows it sideways.
    if (scrollRef.current) scrollRef.current.scrollLeft = currentTarget.scrollLeft;
  }

  function renderEvents(now: Date) {
    // The days are nested in the resources: 2 resources over 7 days give 14 columns, the first 7
    // for the first resource. The keys use the day's offset instead of its date, so moving to
    // another week reuses the columns.
    return resources.map(([id, resource]) =>
      [...range.entries()].map(([dayOffset, date]) => (
        <DayColumn
          {...props}
          {...slotOptions}
          key={`${id}-${dayOffset}`}
          date={date}
          events={timedEvents.get(id) ?? noEvents}
          resource={resource && id}
          isNow={dates.eq(date, now, 'day')}
          isSelectedDay={dates.eq(date, selectedDate, 'day')}
          engines={engines}
        />
      )),
    );
  }

  return (
    <TimeGridRoot className="vsg-time-view" style={{ '--vsg-days': range.length }}>
      <TimeGridHeader
        {...props}
        {...overflow}
        events={allDayEvents}
        eventsInView={events.length > 0}
        resources={resources}
        width={props.width ?? gutterWidth}
        scrollRef={scrollRef}
        onSelectSlot={handleSelectAllDaySlot}
        onSelectEvent={handleSelectAlldayEvent}
      />
      <div ref={content} className="vsg-time-content" onScroll={handleScroll}>
        <div ref={gutter} className="vsg-time-gutter" style={{ width: props.width }}>
          <TimeGutter {...props} {...slotOptions} />
        </div>
        {renderEvents(props.getNow())}
      </div>
    </TimeGridRoot>
  );
}
