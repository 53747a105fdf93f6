import {
  classNames,
  createRangeFormats,
  type EventChange,
  type EventHandler,
  type Formats,
  type Messages,
  type SlotInfo,
} from 'pall-calendar';
import { useMemo } from 'react';
import { getLanguageKey, t } from '../i18n/kitI18n.ts';
import { getEventColor } from '../model/colors.ts';
import { CalendarViewMode } from '../model/enums.ts';
import { isMultipleDayEvent } from '../model/eventDays.ts';
import {
  isLineThroughEvent,
  isNormalEvent,
  isShowInCalendar,
  isUnResponseEvent,
} from '../model/eventStatus.ts';
import { getEventDescription } from '../model/eventTexts.ts';
import { findOccurrence } from '../model/findOccurrence.ts';
import type { EventInstance, NavCache } from '../model/types.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { getLunarText, isLunarShown } from '../time/getLunarText.ts';
import type { GridCallbacks, GridSlots } from './coreProps.ts';
import { getDropUpdate } from './getDropUpdate.ts';
import { getSelectingColor } from './getSelectingColor.ts';
import { allViews, gridComponents, gridComponentsWithHostGutter } from './gridComponents.tsx';

export interface CalendarCoreProps extends GridSlots, GridCallbacks {
  viewMode: CalendarViewMode;
  selectedDate: Date;
  selectedEvent: EventInstance | undefined;
  navCache: NavCache;
  onSelectSlot(slot: SlotInfo): void;
  /** Called after the event has become the selected one. */
  onSelectEvent: EventHandler<EventInstance>;
}

const formats: Partial<Formats> = {
  ...createRangeFormats({ date: 'L', time: 'HH:mm', monthAndDay: 'MMM D', day: 'D' }),
  dateFormat: 'D',
  timeGutterFormat: 'HH:mm',
  currentTimeFormat: 'HH:mm',
  dayHeaderFormat: 'ddd, ll',
};

function getGridMessages(): Partial<Messages> {
  return {
    allDay: t('pc_caelndar_schedule_card_all_day'),
    expandAllDay: t('pc_calendar_all_day_expand'),
    collapseAllDay: t('pc_calendar_all_day_collapse'),
    showMore: (count) => t('pc_calendar_show_more', { value1: count }),
  };
}

const toViewMode = (view: string) =>
  Object.values(CalendarViewMode).find((mode) => mode === view) ?? CalendarViewMode.MONTH;

export function useCalendarCoreModel({ props }: { props: CalendarCoreProps }) {
  const { viewMode, navCache, onUpdateEventInstance } = props;
  const { appHooks, defaultPageHooks, eventInstanceHook } = useSharedModels();
  const { changeSelectedDate, chooseViewMode } = defaultPageHooks.viewMethod;
  const { changeSelectedEvent } = eventInstanceHook.viewMethod;
  const allInstances = eventInstanceHook.viewData.eventInstances;

  defaultPageHooks.viewData.event$.useSubscription((event) => {
    if (event.type === 'viewModeChosen') props.onChangeView?.(event.viewMode);
  });

  const eventInstances = useMemo(
    () => allInstances.filter((event) => isShowInCalendar(event, navCache)),
    [allInstances, navCache],
  );
  const openEvent = findOccurrence(eventInstances, props.openEventId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts depend on the language.
  const renderMessage = useMemo(getGridMessages, [getLanguageKey()]);
  const selectingColor = getSelectingColor(navCache, props.defaultSelectingEventBgColor);
  const clearSelectedEvent = () => changeSelectedEvent(undefined);

  const onSelectEvent: EventHandler<EventInstance> = (event, click) => {
    if (!isNormalEvent(event)) return;
    changeSelectedEvent(event);
    props.onSelectEvent(event, click);
  };

  return {
    viewData: {
      eventInstances,
      selected: props.selectedEvent ?? openEvent,
      formats,
      allViews,
      renderMessage,
      culture: appHooks.viewData.culture,
      components: props.timeGutterRender ? gridComponentsWithHostGutter : gridComponents,
    },
    viewMethod: {
      getLunar: (date: Date) => (isLunarShown() ? getLunarText(date) : ''),
      eventPropGetter: (event: EventInstance) => ({
        className: classNames(
          viewMode === CalendarViewMode.MONTH && !isMultipleDayEvent(event) && 'is-dot',
          isLineThroughEvent(event)
            ? 'is-line-through-event'
            : isUnResponseEvent(event) && 'unresponse',
        ),
        description: getEventDescription(event),
        style: { '--vsg-event-color': getEventColor(event, navCache) ?? selectingColor },
      }),
      selectingPropGetter: () => ({ backgroundColor: selectingColor }),
      onNavigate: (date: Date) => changeSelectedDate(date),
      onView: (view: string) => chooseViewMode(toViewMode(view)),
      onDrillDown: (date: Date, view: string) => chooseViewMode(toViewMode(view), date),
      onSelectEvent,
      onStartSelect: clearSelectedEvent,
      onDragStart: clearSelectedEvent,
      onEventDrop(drop: EventChange<EventInstance>) {
        const update = getDropUpdate(drop, viewMode);
        if (update) onUpdateEventInstance?.(update);
      },
      onEventResize({ eventInstance, start, end }: EventChange<EventInstance>) {
        const updateData = { start, end, allDay: eventInstance.allDay };
        if (eventInstance.interaction) onUpdateEventInstance?.({ eventInstance, updateData });
      },
    },
  };
}
