/*
 * Renders a month as week rows, each a DateContentRow that draws its own events and reports its
 * own part of a selection. This component joins what the rows can't know alone: the shared row
 * limit, one selection across several weeks, and the popup that lists a crowded day. The first row
 * is measured, and the resulting limit is passed back to all rows.
 */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { DateHeader, Header } from '../defaultComponents.tsx';
import { DateContentRow } from '../row/DateContentRow.tsx';
import { getDateSlotMetrics } from '../row/dateSlotMetrics.ts';
import { getRowSegments } from '../row/eventLevels.ts';
import type { SlotAction, ViewOptions, ViewProps } from '../types.ts';
import * as dates from '../utils/dates.ts';
import { classNames, notify } from '../utils/helpers.ts';
import { stepBy } from '../utils/stepBy.ts';
import { useResizeObserver } from '../utils/useResizeObserver.ts';
import { useViewLifecycle } from '../utils/useViewLifecycle.ts';
import { MonthRoot } from './MonthRoot.ts';
import { Popup, type PopupPosition } from './Popup.tsx';
import { useRowLimit } from './useRowLimit.ts';

interface Overlay {
  /** The month that was shown when the overlay opened. */
  month: number;
  date: Date;
  position: PopupPosition;
  /**
   * The clicked "more" button. The popup is placed from it, and a second click on it closes the
   * popup.
   */
  opener: HTMLElement;
  /** The opener or, after a click, a text beside the calendar, where the user goes on. */
  focused: Element | null;
}

export function MonthView<E>(props: ViewProps<E>) {
  const { date, events, localizer, accessors, components, getNow } = props;
  const { header: WeekdayHeader = Header, dateHeader: DayHeader = DateHeader } = components;
  const root = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLDivElement>(null);
  // A number rather than a Date, which would be a new object on each render and defeat the memo
  // below. Moving within a month thus keeps the same week arrays, on which the rows' own memos
  // depend.
  const month = +dates.startOf(date, 'month');
  const weeks = useMemo(
    () => dates.splitIntoWeeks(dates.visibleDays(new Date(month), localizer)),
    [month, localizer],
  );
  const { rowLimit, measuredRow } = useRowLimit(body, weeks.length);
  useViewLifecycle(props);

  const [overlay, setOverlay] = useState<Overlay>();
  // Set during rendering, so React renders again at once and the old month's popup never appears
  // over the new month.
  if (overlay && overlay.month !== month) setOverlay(undefined);
  const reportOverlay = useEffectEvent((isOpen: boolean) => props.onOverlayChange?.(isOpen));
  const isOverlayOpen = overlay !== undefined;
  // Depends on the flag alone, so repositioning the popup or switching to another day isn't
  // reported as closing and opening. The cleanup also reports the closing if the view unmounts.
  useEffect(() => {
    if (!isOverlayOpen) return;
    reportOverlay(true);
    return () => reportOverlay(false);
  }, [isOverlayOpen]);
  useResizeObserver(root, () => {
    // The button may be gone, for instance when a taller row now fits all events. A detached
    // element measures as zero, so the last position is kept instead.
    if (overlay?.opener.isConnected)
      setOverlay({ ...overlay, position: getPosition(overlay.opener) });
  });

  // Lays the events out against a single day, so the list includes those that the week row hides
  // as well as those it shows.
  const eventsOn = (day: Date) =>
    getRowSegments(events, getDateSlotMetrics([day]), accessors).map(({ event }) => event);

  function drillDown(day: Date) {
    const view = props.getDrilldownView(day);
    if (view) notify(props.onDrillDown, [day, view]);
  }

  // Converts viewport coordinates to ones relative to the view. A button whose bottom is at 300 in
  // a view that starts at 100 gives a top of 200.
  function getPosition(opener: HTMLElement): PopupPosition {
    const { bottom, left, width } = opener.getBoundingClientRect();
    const view = root.current?.getBoundingClientRect();
    return { top: bottom - (view?.top ?? 0), left: left - (view?.left ?? 0), width };
  }

  // Reports the click in either mode, then drills down if popups are off, or else toggles the
  // popup.
  function handleShowMore(day: Date, opener: HTMLElement) {
    notify(props.onShowMore, [eventsOn(day), day]);
    if (!props.popup) return drillDown(day);
    if (overlay?.opener === opener) return closeOverlay();
    // Read before the popup mounts, since its effect may move the focus to itself.
    const focused = document.activeElement;
    setOverlay({ month, date: day, position: getPosition(opener), opener, focused });
  }

  // Gives the focus back to where it was on opening, without scrolling the page to it.
  function closeOverlay() {
    if (overlay?.focused instanceof HTMLElement) overlay.focused.focus({ preventScroll: true });
    setOverlay(undefined);
  }

  // Each week reports its own days of a gesture, one after another.
  const pendingSelection = useRef<Date[]>([]);
  // The first week to report starts a timer, which runs only after the current task. Weeks that
  // report within the same task just add their days, so the gesture ends in one call.
  function collectSelection(days: Date[], action: SlotAction) {
    if (pendingSelection.current.length === 0) setTimeout(() => selectDates(action));
    pendingSelection.current.push(...days);
  }

  function selectDates(action: SlotAction) {
    // Taking all entries out leaves the list empty for the next gesture. Sorting makes the order
    // of the reports irrelevant: 8 to 10 March followed by 5 to 7 March still starts on the 5th
    // and ends on the 10th.
    const slots = pendingSelection.current.splice(0).sort((a, b) => +a - +b);
    const [start, end] = [slots[0], slots.at(-1)];
    if (start && end) props.onSelectSlot?.({ slots, start, end, action });
  }

  function renderDateHeader(day: Date) {
    const isOffRange = !dates.eq(day, date, 'month');
    return (
      <div
        key={+day}
        className={classNames(
          'vsg-date-cell',
          isOffRange && 'vsg-off-range',
          dates.eq(day, getNow(), 'day') && 'vsg-now',
          dates.eq(day, date, 'day') && 'vsg-current',
        )}
      >
        <DayHeader
          label={localizer.format(day, 'dateFormat')}
          date={day}
          drilldownView={props.getDrilldownView(day)}
          isOffRange={isOffRange}
          onDrillDown={(click) => {
            click.preventDefault();
            drillDown(day);
          }}
        />
      </div>
    );
  }

  // Shared by the rows and the popup, so that an event reacts alike in both.
  const eventProps = {
    accessors,
    components,
    localizer,
    getters: props.getters,
    selected: props.selected,
    onSelect: props.onSelectEvent,
    onDoubleClick: props.onDoubleClickEvent,
  };

  // The key is the day, so switching to another day mounts a new popup, which runs its focus
  // handling afresh.
  function renderOverlay({ date: day, position, opener }: Overlay) {
    return (
      <Popup
        {...eventProps}
        key={+day}
        events={eventsOn(day)}
        slotStart={day}
        slotEnd={dates.dayAfter(day)}
        isToday={dates.eq(day, getNow(), 'day')}
        lunar={props.getLunar?.(day) ?? ''}
        position={position}
        opener={opener}
        onClose={closeOverlay}
      />
    );
  }

  // Only the first week holds the sample row and receives the start callback, so a gesture over
  // several weeks announces its start once.
  return (
    <MonthRoot ref={root} className={classNames('vsg-month-view', props.className)}>
      <div className="vsg-row vsg-month-header">
        {weeks[0]?.map((day) => (
          <div key={dates.weekday(day)} className="vsg-header">
            <WeekdayHeader date={day} label={localizer.format(day, 'weekdayFormat')} />
          </div>
        ))}
      </div>
      <div ref={body} className="vsg-month-body">
        {[...weeks.entries()].map(([index, week]) => (
          <DateContentRow
            {...eventProps}
            key={index}
            ref={index === 0 ? measuredRow : undefined}
            renderForMeasure={index === 0}
            className="vsg-month-row"
            range={week}
            events={events}
            eventsInView={events.length > 0}
            date={date}
            selectedDate={date}
            minRows={0}
            maxRows={rowLimit}
            rtl={props.rtl}
            getNow={getNow}
            container={() => body.current}
            selectable={props.selectable}
            longPressThreshold={props.longPressThreshold}
            renderHeader={renderDateHeader}
            onSelectSlot={collectSelection}
            onSelectStart={index === 0 ? props.onStartSelect : undefined}
            moreOpensDialog={props.popup}
            onShowMore={handleShowMore}
          />
        ))}
      </div>
      {props.popup && overlay && renderOverlay(overlay)}
    </MonthRoot>
  );
}

// The statics work without a mounted view: moveDate, for one, calls navigate on the view itself.
MonthView.range = (date: Date, { localizer }: ViewOptions) => dates.visibleDays(date, localizer);
MonthView.navigate = stepBy(1, 'month');
MonthView.title = (date: Date, { localizer }: ViewOptions) =>
  localizer.format(date, 'monthHeaderFormat');
