import { useStableMethods } from 'corvane-component';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { type DateRange, dates, moveDate, useNow } from 'pall-calendar';
import { useEffect, useRef, useState } from 'react';
import { CalendarViewMode, NavEnum } from '../model/enums.ts';
import type { EventInstance } from '../model/types.ts';
import { inZone, kitDate } from '../time/kitDate.ts';
import { firstVisibleDay, lastVisibleDay } from '../time/timeUtils.ts';
import type { SharedModelInputs, ViewState } from './rootTypes.ts';

/** The schedule list runs to the month's end, so it loads and steps like the month view. */
const getPeriod = (viewMode: CalendarViewMode) =>
  viewMode === CalendarViewMode.AGENDA ? CalendarViewMode.MONTH : viewMode;

export function getShownRange({ selectedDate, viewMode }: ViewState): DateRange {
  return {
    start: firstVisibleDay(selectedDate, getPeriod(viewMode)).toDate(),
    end: lastVisibleDay(selectedDate, getPeriod(viewMode)).toDate(),
  };
}

/** The schedule begins at the selected day, so only a step to a first day leaves none out. */
function stepSchedule(date: Date, action: NavEnum): Date {
  const firstDay = dates.startOf(date, 'month');
  if (action === NavEnum.NEXT) return dates.add(firstDay, 1, 'month');
  return dates.eq(date, firstDay, 'day') ? dates.add(firstDay, -1, 'month') : firstDay;
}

/** The selected date and the view mode. */
export function useDefaultPageModel({ props, event$ }: SharedModelInputs) {
  const today = useNow('day');
  const [state, setState] = useState<ViewState>({
    selectedDate: props.defaultDate ?? today,
    viewMode: props.viewMode ?? CalendarViewMode.MONTH,
  });
  // Several changes may follow each other before the next render.
  const current = useRef(state);

  function change(changes: Partial<ViewState>) {
    current.current = { ...current.current, ...changes };
    setState(current.current);
    event$.emit({ type: 'viewStateChange', state: current.current });
  }

  const viewMethod = useStableMethods({
    init: () => change({}),
    getViewState: () => current.current,
    getRange: () => getShownRange(current.current),
    changeSelectedDate: (selectedDate: Date) => change({ selectedDate }),
    showEvent({ id, start }: Pick<EventInstance, 'id' | 'start'>) {
      change({ selectedDate: start });
      event$.emit({ type: 'showEvent', id });
    },
    /** For the user's own choice, which the host is told about. */
    chooseViewMode(viewMode: CalendarViewMode, selectedDate = current.current.selectedDate) {
      const isNew = viewMode !== current.current.viewMode;
      change({ viewMode, selectedDate });
      if (isNew) event$.emit({ type: 'viewModeChosen', viewMode });
    },
    followViewMode(viewMode: CalendarViewMode) {
      if (viewMode !== current.current.viewMode) change({ viewMode });
    },
    /** Keeps a selected day, which began at another instant in the previous zone. */
    followTimeZone(previous: SafeTimeZoneInfo | undefined) {
      const { selectedDate } = current.current;
      const day = inZone(selectedDate, previous);
      if (+day !== +day.startOf('day')) return;
      const sameDay = kitDate(day.format('YYYY-MM-DD')).toDate();
      if (+sameDay !== +selectedDate) change({ selectedDate: sameDay });
    },
    /** Keeps showing today, when the calendar is left open over midnight or a weekend. */
    followToday(previous: Date) {
      const { selectedDate, viewMode } = current.current;
      const isInView = (day: Date) => kitDate(day).isSame(selectedDate, getPeriod(viewMode));
      const wasSelected = dates.eq(selectedDate, previous, 'day');
      if (wasSelected || (isInView(previous) && !isInView(today))) change({ selectedDate: today });
    },
    navigate(action: NavEnum) {
      const { selectedDate: date, viewMode } = current.current;
      const isSchedule = viewMode === CalendarViewMode.AGENDA && action !== NavEnum.TODAY;
      change({
        selectedDate: isSchedule
          ? stepSchedule(date, action)
          : moveDate(getPeriod(viewMode), { action, date }),
      });
    },
    createEvent: () => event$.emit({ type: 'createEvent' }),
  });

  useEffect(() => {
    if (props.viewMode) viewMethod.followViewMode(props.viewMode);
  }, [props.viewMode, viewMethod]);

  const lastToday = useRef(today);
  useEffect(() => {
    if (today !== lastToday.current) viewMethod.followToday(lastToday.current);
    lastToday.current = today;
  }, [today, viewMethod]);

  return { viewData: { ...state, today, event$ }, viewMethod };
}
