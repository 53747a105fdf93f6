/*
 * Renders the strip above the time columns: a gutter cell with the expand button, then for each
 * resource group its title, its day headers and its all-day row. Events are grouped once per
 * change of `resources` or `events`, and the same groups decide whether the button is needed and
 * fill the rows. The expanded state is held once for the whole header, so the rows of all
 * resources open and collapse together.
 */
import { DownArrowIcon, IconButton, UpArrowIcon } from 'corvane-component';
import { type MouseEvent, type Ref, useMemo, useRef, useState } from 'react';
import { DateHeader, Header } from '../defaultComponents.tsx';
import { DateContentRow } from '../row/DateContentRow.tsx';
import { getDateSlotMetrics } from '../row/dateSlotMetrics.ts';
import { eventLevels, getRowSegments } from '../row/eventLevels.ts';
import type { SlotAction, ViewProps } from '../types.ts';
import * as dates from '../utils/dates.ts';
import { classNames, notify } from '../utils/helpers.ts';
import type { ResourceGrouping } from '../utils/Resources.ts';

/**
 * Serves both as the row limit while collapsed and as the limit in the test for overflow, so the
 * button appears exactly when collapsing would leave something out.
 */
const collapsedRows = 3;

/**
 * `date`, `resources` and `onSelectSlot` are taken out of the view props because the header needs
 * them in another form: the days as `range`, the resources already grouped, and a slot callback
 * that takes separate arguments.
 */
interface TimeGridHeaderProps<E> extends Omit<ViewProps<E>, 'date' | 'resources' | 'onSelectSlot'> {
  range: readonly Date[];
  selectedDate: Date;
  resources: ResourceGrouping<E>;
  eventsInView: boolean;
  isOverflowing: boolean;
  scrollbarWidth: number;
  scrollRef: Ref<HTMLDivElement>;
  onSelectSlot(days: Date[], action: SlotAction, resourceId: unknown): void;
}

/** The day headers and the all-day row above the time columns. */
export function TimeGridHeader<E>(props: TimeGridHeaderProps<E>) {
  const { range, events, resources, accessors, localizer, components, getNow } = props;
  const { header: DayHeader = Header, timeGutterHeader: GutterHeader } = components;
  const [isExpanded, setIsExpanded] = useState(false);
  const toggle = useRef<HTMLButtonElement>(null);

  const groups = useMemo(() => resources.groupEvents(events), [resources, events]);
  // One group that doesn't fit is enough. The test uses the collapsed limit even while expanded,
  // otherwise the button would vanish after opening and the row could not be collapsed again.
  const canToggle =
    !props.disabledAllDayToggle &&
    groups.values().some((group) => {
      const segments = getRowSegments(group, getDateSlotMetrics(range), accessors);
      return eventLevels(segments, collapsedRows).ending.length > 0;
    });

  function handleHeaderClick(date: Date, view: string | undefined, click: MouseEvent) {
    click.preventDefault();
    if (view) notify(props.onDrillDown, [date, view]);
  }

  // The weekday is the key, so a cell is reused when another week is shown. It is unique only
  // while `range` holds no weekday twice.
  function renderHeaderCell(date: Date) {
    const view = props.getDrilldownView(date);
    return (
      <div
        key={dates.weekday(date)}
        className={classNames('vsg-header', dates.eq(date, getNow(), 'day') && 'vsg-now')}
      >
        <DateHeader
          label={<DayHeader date={date} label={localizer.format(date, 'dayFormat')} />}
          name={localizer.format(date, 'dayHeaderFormat')}
          drilldownView={view}
          onDrillDown={(click) => handleHeaderClick(date, view, click)}
        />
      </div>
    );
  }

  function renderRow(id: unknown, resource: object | undefined) {
    // A group without a resource object reports `undefined` as its resource id, while its events
    // are still looked up under the group's real `id`.
    const resourceId = resource && id;
    return (
      <DateContentRow
        {...props}
        isAllDay
        className="vsg-allday-cell"
        events={groups.get(id) ?? []}
        resourceId={resourceId}
        minRows={1}
        maxRows={canToggle && !isExpanded ? collapsedRows : Infinity}
        onSelect={props.onSelectEvent}
        onDoubleClick={props.onDoubleClickEvent}
        onSelectSlot={(days, action) => props.onSelectSlot(days, action, resourceId)}
        onSelectStart={props.onStartSelect}
        onShowMore={() => {
          setIsExpanded(true);
          // The pressed button is about to go.
          toggle.current?.focus();
        }}
      />
    );
  }

  // The padding at the end takes the place of the scrollbar beside the columns, so that the day
  // headers keep the same width as the columns below them.
  return (
    <div
      className={classNames('vsg-time-header', props.isOverflowing && 'vsg-overflowing')}
      style={{ paddingInlineEnd: props.isOverflowing ? props.scrollbarWidth : 0 }}
    >
      <div className="vsg-time-header-gutter" style={{ width: props.width }}>
        {canToggle && (
          <IconButton
            ref={toggle}
            size={24}
            title={localizer.messages[isExpanded ? 'collapseAllDay' : 'expandAllDay']}
            aria-expanded={isExpanded}
            icon={isExpanded ? <UpArrowIcon size={12} /> : <DownArrowIcon size={12} />}
            onClick={() => setIsExpanded(!isExpanded)}
          />
        )}
        {GutterHeader && <GutterHeader />}
      </div>
      <div ref={props.scrollRef} className="vsg-time-header-scroller">
        {resources.map(([id, resource]) => (
          <div key={String(id)} className="vsg-time-header-content">
            {resource && <div className="vsg-header">{accessors.resourceTitle(resource)}</div>}
            <div className="vsg-time-header-days">{range.map(renderHeaderCell)}</div>
            <div className="vsg-allday-scroller">{renderRow(id, resource)}</div>
          </div>
        ))}
      </div>
    </div>
  );
}
