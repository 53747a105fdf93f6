/*
 * Draws a month grid that selects a day by click or arrow key and marks the days with events.
 * `useMiniCalendarModel` derives the visible days, their weeks and a map of events by day from the
 * shared models, and the header, week rows and dots render from those. A chosen day goes to
 * `changeSelectedDate`, and the grid follows the new selection, changing month if needed. The one
 * thing kept here is a flag that carries keyboard focus over to the newly selected day.
 */
import { IconButton } from 'corvane-component';
import { classNames, dates } from 'pall-calendar';
import { type KeyboardEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { t } from '../i18n/kitI18n.ts';
import { KitIcon } from '../KitIcon.tsx';
import { CalendarViewMode } from '../model/enums.ts';
import { getGroupEventMap } from '../model/eventDays.ts';
import type { EventInstance } from '../model/types.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { kitDate } from '../time/kitDate.ts';
import { toDayKey, visibleDays } from '../time/timeUtils.ts';
import { DateLabel } from './DateLabel.tsx';
import { MiniCalendarRoot } from './MiniCalendarRoot.ts';

export const DotTypeEnum = {
  DEFAULT: 'default',
  SCHEDULE: 'schedule',
  HOLIDAY: 'holiday',
  WORKING_DAY: 'working_day',
  TASK: 'task',
  MEETING: 'meeting',
  REMINDER: 'reminder',
} as const;

/**
 * Events grouped under a string for each day, in the form that `toDayKey` gives.
 */
type EventCache = ReadonlyMap<string, readonly EventInstance[]>;

/**
 * How many days each arrow key moves the selection; up and down move a whole week. No entry is 0,
 * so a falsy lookup means that the key isn't an arrow.
 */
const daysByKey: Record<string, number> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -7,
  ArrowDown: 7,
};

function useMiniCalendarModel() {
  const { appHooks, defaultPageHooks, eventInstanceHook, calendarHook } = useSharedModels();
  const { selectedDate } = defaultPageHooks.viewData;
  const { changeSelectedDate } = defaultPageHooks.viewMethod;
  const { monthInstances } = eventInstanceHook.viewData;
  const { calendarNavCache } = calendarHook.viewData;
  const { culture, clockKey } = appHooks.viewData;

  // A number rather than a Date, because `useMemo` compares by identity and a new Date would
  // differ on each render. Going from the 3rd to the 20th of a month thus leaves `days` as it is,
  // and with it the event map.
  const month = +dates.startOf(selectedDate, 'month');
  // biome-ignore lint/correctness/useExhaustiveDependencies: the culture decides where weeks begin, and the zone where days do.
  const days = useMemo(() => visibleDays(new Date(month)), [month, culture, clockKey]);
  const eventCache = useMemo(
    () => getGroupEventMap(monthInstances, calendarNavCache, false, days),
    [monthInstances, calendarNavCache, days],
  );
  // Counts from the first of the month, so the target day exists in every month: from 31 January,
  // one step forward gives 1 February. The selection therefore lands on the first, whichever day
  // was selected before.
  const stepMonths = (months: number) =>
    changeSelectedDate(dates.add(dates.startOf(selectedDate, 'month'), months, 'month'));

  return {
    viewData: { selectedDate, weeks: dates.splitIntoWeeks(days), eventCache },
    viewMethod: {
      handlePrevClick: () => stepMonths(-1),
      handleNextClick: () => stepMonths(1),
      handleDateCellClick: changeSelectedDate,
    },
  };
}

/** A small month for choosing the date, with a dot under each day that has events. */
export function MiniCalendarNav({ width }: { width?: number | string }) {
  const { viewData, viewMethod } = useMiniCalendarModel();
  const { selectedDate, weeks, eventCache } = viewData;
  const root = useRef<HTMLDivElement>(null);

  // Set by an arrow key and used up by the layout effect after the next commit.
  const movesFocus = useRef(false);
  // Has no dependency list, so it runs after each commit, when the `selected` class is already on
  // the new day's button. Clearing the flag each time means that a date changed from elsewhere,
  // such as the toolbar, doesn't pull the focus into this grid.
  useLayoutEffect(() => {
    if (movesFocus.current) root.current?.querySelector<HTMLElement>('.selected')?.focus();
    movesFocus.current = false;
  });
  // Steps from the selected date, not from the button that got the key. Right on the 31st of a
  // month selects the 1st of the next, and the grid is redrawn for that month before the focus
  // moves.
  function handleDayKey(key: KeyboardEvent) {
    const days = daysByKey[key.key];
    if (!days) return;
    // Keeps the arrow keys from scrolling the page. Other keys have returned by now and keep their
    // usual effect.
    key.preventDefault();
    movesFocus.current = true;
    viewMethod.handleDateCellClick(dates.dayAfter(selectedDate, days));
  }

  return (
    <MiniCalendarRoot ref={root} style={{ width }}>
      <div className="mini-toolbar">
        <span>
          <DateLabel current={selectedDate} view={CalendarViewMode.MONTH} />
        </span>
        <IconButton
          size={24}
          title={t('pc_calendar_previous_month')}
          icon={<KitIcon kind="icon_left_line" width={12} />}
          onClick={viewMethod.handlePrevClick}
        />
        <IconButton
          size={24}
          title={t('pc_calendar_next_month')}
          icon={<KitIcon kind="icon_right_line" width={12} />}
          onClick={viewMethod.handleNextClick}
        />
      </div>
      <MiniCalendarHeader rows={weeks[0] ?? []} />
      <div className="mini-weeks">
        {[...weeks.entries()].map(([weekIdx, week]) => (
          <MiniCalendarWeekRow
            key={weekIdx}
            week={week}
            eventCache={eventCache}
            onDateCellClick={viewMethod.handleDateCellClick}
            onDayKey={handleDayKey}
          />
        ))}
      </div>
    </MiniCalendarRoot>
  );
}

/**
 * Takes its names from the dates of the first week shown, so the columns start on the same weekday
 * as the rows below.
 */
function MiniCalendarHeader({ rows }: { rows: readonly Date[] }) {
  return (
    <div className="mini-row mini-header">
      {rows.map((day) => (
        <span key={dates.weekday(day)}>{kitDate(day).format('dd')}</span>
      ))}
    </div>
  );
}

interface WeekRowProps {
  week: readonly Date[];
  eventCache: EventCache;
  onDateCellClick(day: Date): void;
  onDayKey(key: KeyboardEvent): void;
}

/**
 * Only the selected day has `tabIndex` 0, which makes the grid a single Tab stop with the arrow
 * keys moving inside it. The keys are weekdays, so the buttons are reused when the month changes.
 */
function MiniCalendarWeekRow({ week, eventCache, onDateCellClick, onDayKey }: WeekRowProps) {
  const { selectedDate, viewMode, today } = useSharedModels().defaultPageHooks.viewData;
  const isSelected = (day: Date) => dates.eq(day, selectedDate, 'day');
  // The whole week is highlighted only while the main view shows weeks, and only in the row that
  // holds the selected day.
  const isCurrentWeek = viewMode === CalendarViewMode.WEEK && week.some(isSelected);
  return (
    <div className={classNames('mini-row', isCurrentWeek && 'current-week')}>
      {week.map((day) => (
        <button
          key={dates.weekday(day)}
          type="button"
          aria-label={kitDate(day).format('LL')}
          aria-pressed={isSelected(day)}
          tabIndex={isSelected(day) ? 0 : -1}
          className={classNames(
            'mini-day',
            !dates.eq(day, selectedDate, 'month') && 'range-off',
            dates.eq(day, today, 'day') && 'today',
            isSelected(day) && 'selected',
          )}
          onClick={() => onDateCellClick(day)}
          onKeyDown={onDayKey}
        >
          {dates.toWallClock(day).getUTCDate()}
          <IDayRedDot day={day} eventCache={eventCache} />
        </button>
      ))}
    </div>
  );
}

/**
 * Tests only whether the day has an entry, not how many events it holds. The span is always
 * rendered, but its styles apply only together with the class `one`.
 */
function IDayRedDot({ day, eventCache }: { day: Date; eventCache: EventCache }) {
  const hasEvents = eventCache.has(toDayKey(day));
  return <span className={classNames('dot', DotTypeEnum.SCHEDULE, hasEvents && 'one')} />;
}
