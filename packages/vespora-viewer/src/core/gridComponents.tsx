import {
  type Components,
  DateHeader,
  type DateHeaderProps,
  type EventProps,
  type HeaderProps,
  type SelectedBackgroundProps,
  type TimeGutterProps,
  VIEWS,
  type ViewProps,
} from 'pall-calendar';
import { use } from 'react';
import type { EventInstance } from '../model/types.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { ScheduleView } from '../schedule/ScheduleView.tsx';
import { isLunarShown } from '../time/getLunarText.ts';
import { CalendarSelectedBg } from './CalendarSelectedBg.tsx';
import { LineHeight } from './constants.ts';
import { GridSlotsContext } from './coreProps.ts';
import { EventCell } from './EventCell.tsx';
import { CalendarViewHeader, MonthDateHeader } from './headers.tsx';

const eventPadding = 4;

function GridEvent({ event, height, width }: EventProps<EventInstance>) {
  // Only whole lines count, so that the last one is never cut in half.
  const textHeight = height && Math.floor((height - eventPadding) / LineHeight) * LineHeight;
  return <EventCell eventInstance={event} height={textHeight} width={width} />;
}

function GridHeader({ date }: HeaderProps) {
  return <CalendarViewHeader date={date} showLunar={isLunarShown()} />;
}

function GridDateHeader(props: DateHeaderProps) {
  const { dateCache } = useSharedModels().dateCacheHook.viewData;
  const label = <MonthDateHeader {...props} dateCache={dateCache} showLunar={isLunarShown()} />;
  return <DateHeader {...props} label={label} />;
}

function GridSelectedBackground(props: SelectedBackgroundProps) {
  const color = use(GridSlotsContext).defaultSelectingEventBgColor;
  return <CalendarSelectedBg {...props} defaultSelectingEventBgColor={color} />;
}

function HostTimeGutter(props: TimeGutterProps) {
  return use(GridSlotsContext).timeGutterRender?.(props);
}

function HostTimeGutterHeader() {
  return use(GridSlotsContext).timeGutterHeaderRender?.();
}

export const gridComponents: Components<EventInstance> = {
  event: GridEvent,
  header: GridHeader,
  dateHeader: GridDateHeader,
  selectedBackground: GridSelectedBackground,
  timeGutterHeader: HostTimeGutterHeader,
};

export const gridComponentsWithHostGutter = { ...gridComponents, timeGutter: HostTimeGutter };

function GridScheduleView({ events, date, selected, onSelectEvent }: ViewProps<EventInstance>) {
  const { appHooks, eventInstanceHook } = useSharedModels();
  return (
    <ScheduleView
      eventInstances={events}
      selectedDate={date}
      myOpenId={appHooks.viewData.myOpenId}
      selectedEvent={selected}
      isLoading={eventInstanceHook.viewData.isLoading}
      onSelectEvent={onSelectEvent}
      scheduleViewerEmptyImg={use(GridSlotsContext).scheduleViewerEmptyImg}
    />
  );
}

const { range, navigate, title } = VIEWS.month;

export const allViews = {
  month: true,
  week: true,
  day: true,
  agenda: Object.assign(GridScheduleView, { range, navigate, title }),
};
