/*
 * Shows the events as a list of days, each with its date on the left and its events as buttons on
 * the right. The events are grouped by start day, then each day sorts its own and passes them to
 * the rows. A click hands the original event, not the sorted row, to the host's handler. Today's
 * date and the calendars come from the shared models, the rest from props.
 */
import { classNames, dates, type EventHandler } from 'pall-calendar';
import { useMemo } from 'react';
import { getDayNumberText } from '../core/headers.tsx';
import { t } from '../i18n/kitI18n.ts';
import { getEventColor } from '../model/colors.ts';
import { PrivilegeEnum } from '../model/enums.ts';
import { getEventDescription, getEventTooltip } from '../model/eventTexts.ts';
import { type ScheduleRow, sortEvents } from '../model/sortEvents.ts';
import type { EventInstance } from '../model/types.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { kitDate } from '../time/kitDate.ts';
import { getWeekDay, toDayKey } from '../time/timeUtils.ts';
import { EmptySchedulePicture } from './EmptySchedulePicture.tsx';
import { getScheduleDataByList } from './getScheduleDataByList.ts';
import { EmptySchedule, rowHeight, ScheduleList } from './scheduleStyles.ts';

/**
 * Passed down unchanged from the view through each day to its rows.
 */
interface RowSelection {
  selectedEvent?: EventInstance;
  onSelectEvent?: EventHandler<EventInstance>;
}

interface ScheduleViewProps extends RowSelection {
  eventInstances: readonly EventInstance[];
  selectedDate: Date;
  myOpenId: string;
  /** While true, an empty list doesn't claim that there are no events. */
  isLoading: boolean;
  /**
   * An image address that replaces the built-in picture; an empty one counts as none.
   */
  scheduleViewerEmptyImg?: string;
}

function useScheduleViewModel({ props }: { props: ScheduleViewProps }) {
  const { eventInstances, selectedDate: current, selectedEvent, myOpenId, onSelectEvent } = props;
  // Grouped again only when the list or the date is another object, not when merely the selection
  // changes.
  const eventMap = useMemo(
    () => getScheduleDataByList(eventInstances, current),
    [eventInstances, current],
  );
  return {
    viewData: { current, selectedEvent, myOpenId, eventMap },
    viewMethod: { onSelectEvent },
  };
}

/** The events from the selected day to the end of its month. */
export function ScheduleView(props: ScheduleViewProps) {
  const { viewData, viewMethod } = useScheduleViewModel({ props });
  // The map is taken out, so that what remains can be spread onto each day.
  const { eventMap, ...itemProps } = viewData;
  // Tests the grouped days, not the given list: events that all start before the selected day also
  // lead to the empty view.
  if (eventMap.size === 0) {
    if (props.isLoading) return <EmptySchedule aria-busy />;
    const picture = props.scheduleViewerEmptyImg;
    return (
      <EmptySchedule>
        {picture ? <img src={picture} alt="" width={364} height={240} /> : <EmptySchedulePicture />}
        {t('pw_calendar_shcedule_view_empty_tips')}
      </EmptySchedule>
    );
  }
  // The key makes a new list for another selected day, so it starts scrolled to the top. Days are
  // ordered by comparing their keys as text.
  return (
    <ScheduleList key={toDayKey(viewData.current)}>
      {[...eventMap]
        .sort(([a], [b]) => (a < b ? -1 : 1))
        .map(([day, events]) => (
          <ScheduleListItem
            key={day}
            eventKey={day}
            eventList={events}
            {...itemProps}
            {...viewMethod}
          />
        ))}
    </ScheduleList>
  );
}

interface ScheduleListItemProps extends RowSelection {
  /**
   * The day key under which the events were grouped, also parsed back into a date.
   */
  eventKey: string;
  eventList: readonly EventInstance[];
  current: Date;
  myOpenId: string;
}

function ScheduleListItem(props: ScheduleListItemProps) {
  // What is left over is the selection and its handler, which the rows need and the day doesn't.
  const { eventKey, eventList, current, myOpenId, ...selection } = props;
  const { today } = useSharedModels().defaultPageHooks.viewData;
  const day = kitDate(eventKey);
  // Compared with the shared `today`, so the mark moves on when that value does.
  const isToday = dates.eq(day.toDate(), today, 'day');
  // The height is an estimate for days not yet rendered. Three events give 96 pixels; one gives
  // 52, the height of the date block: 24 and 20 for its lines plus 4 of padding above and below.
  return (
    <div
      className="schedule-day"
      style={{ containIntrinsicHeight: `auto ${Math.max(52, eventList.length * rowHeight)}px` }}
    >
      <div
        className={classNames(
          'schedule-date',
          isToday && 'today',
          eventKey === toDayKey(current) && 'current',
        )}
      >
        <strong>{getDayNumberText(day.toDate(), isToday)}</strong>
        <span>{`${day.format('MMM')}, ${getWeekDay(day)}`}</span>
      </div>
      <div className="schedule-events">
        {sortEvents([...eventList], myOpenId).map((row) => (
          <DayEventItem key={row.id} event={row} {...selection} />
        ))}
      </div>
    </div>
  );
}

/**
 * The flags and the time text come from the sorted row, while colour, tooltip and description are
 * worked out from its original event.
 */
function DayEventItem({
  event,
  selectedEvent,
  onSelectEvent,
}: RowSelection & { event: ScheduleRow }) {
  const { calendarNavCache } = useSharedModels().calendarHook.viewData;
  // Without permission a fixed text replaces both the title and the tooltip, so neither shows the
  // event's own title. The time and colour still appear.
  const isHidden = event.privilege === PrivilegeEnum.NO_PERMISSION;
  const title = isHidden
    ? t('pw_calendar_detail_no_privilege')
    : event.title || t('pc_calendar_empty_title');
  // An empty description becomes undefined, which leaves the attribute out.
  return (
    <button
      type="button"
      data-selected="1"
      data-event-id={event.id}
      title={isHidden ? title : getEventTooltip(event.originEvent, title)}
      className={classNames(
        'schedule-row',
        (event.isFinishTask || event.isCanceledEvent || event.isRejectEvent) &&
          'is-line-through-event',
        selectedEvent?.id === event.id && 'selected-event',
      )}
      style={{ '--vsg-event-color': getEventColor(event.originEvent, calendarNavCache) }}
      aria-description={getEventDescription(event.originEvent, '') || undefined}
      onClick={(click) => onSelectEvent?.(event.originEvent, click)}
    >
      <span className="schedule-time">{event.timeRange}</span>
      {event.isConflictEvent && (
        <span className="schedule-conflict">({t('pw_calendar_schedule_view_conflict')})</span>
      )}
      <span className={classNames('schedule-title', event.isUnResponseEvent && 'unresponse')}>
        {title}
      </span>
    </button>
  );
}
