import type { ComponentType, CSSProperties, MouseEvent, ReactElement, ReactNode } from 'react';
import type { NavigateAction } from './constants.ts';
import type { DateLocalizer } from './localizers/DateLocalizer.ts';
import type { DateSlotMetrics } from './row/dateSlotMetrics.ts';
import type { TimeSlotMetrics } from './timeGrid/timeSlotMetrics.ts';
import type { Accessors } from './utils/accessors.ts';
import type { DateRange } from './utils/dates.ts';

export type SlotAction = 'select' | 'click' | 'doubleClick';

/** With "ignoreEvents", a press on an event starts no selection. */
export type Selectable = boolean | 'ignoreEvents';

/** Selected days, or the boundaries of the selected time slots. */
export interface SlotInfo extends DateRange {
  slots: Date[];
  action: SlotAction;
  /** Set for a selection in the all-day row. */
  allDay?: true;
  resourceId?: unknown;
}

export interface ElementProps {
  className?: string;
  style?: CSSProperties;
}

export interface EventElementProps extends ElementProps {
  /** What screen readers add to the event's content, such as the time that its place shows. */
  description?: string;
}

export interface Getters<E> {
  eventProp(event: E, start: Date, end: Date, isSelected: boolean): EventElementProps;
  dayProp(date: Date): ElementProps;
  selectingProp(): CSSProperties;
}

export interface EventProps<E> {
  event: E;
  title: string;
  /** Height of the event's box in pixels, in a time column only. */
  height?: number;
  /** Share of the time column in percent, in a time column only. */
  width?: number;
}

export interface HeaderProps {
  date: Date;
  label: ReactNode;
}

export interface DateHeaderProps extends HeaderProps {
  drilldownView?: string;
  isOffRange: boolean;
  onDrillDown(click: MouseEvent): void;
}

export interface SelectedBackgroundProps {
  index: number;
  startIdx: number;
  endIdx: number;
}

export interface TimeGutterProps {
  slotMetrics: TimeSlotMetrics;
}

export interface ToolbarProps {
  date: Date;
  view: string;
  views: readonly string[];
  label: string;
  localizer: DateLocalizer;
  onView(view: string): void;
  onNavigate(action: NavigateAction, date?: Date): void;
}

export interface BackgroundWrapperProps {
  value: Date;
  children: ReactNode;
}

export interface EventWrapperProps<E> {
  type: 'date' | 'time';
  event: E;
  continuesPrior: boolean;
  continuesAfter: boolean;
  children: ReactNode;
}

/** What every element that renders events needs. */
export interface EventContext<E> {
  accessors: Accessors<E>;
  components: ViewComponents<E>;
  getters: Getters<E>;
  localizer: DateLocalizer;
  selected?: E;
}

export interface WeekWrapperProps<E> extends EventContext<E> {
  slotMetrics: DateSlotMetrics;
  isAllDay?: boolean;
  resourceId?: unknown;
  eventsInView: boolean;
  rtl?: boolean;
  children: ReactNode;
}

export interface EventContainerWrapperProps<E> extends EventContext<E> {
  slotMetrics: TimeSlotMetrics;
  resource?: unknown;
  children: ReactElement;
}

/** The parts of the grid that its owner can replace. */
export interface ViewComponents<E> {
  event?: ComponentType<EventProps<E>>;
  header?: ComponentType<HeaderProps>;
  dateHeader?: ComponentType<DateHeaderProps>;
  selectedBackground?: ComponentType<SelectedBackgroundProps>;
  timeGutter?: ComponentType<TimeGutterProps>;
  timeGutterHeader?: ComponentType;
  toolbar?: ComponentType<ToolbarProps>;
  eventWrapper: ComponentType<EventWrapperProps<E>>;
  eventContainerWrapper: ComponentType<EventContainerWrapperProps<E>>;
  weekWrapper: ComponentType<WeekWrapperProps<E>>;
  dayWrapper: ComponentType<BackgroundWrapperProps>;
  dateCellWrapper: ComponentType<BackgroundWrapperProps>;
}

type EventComponent<E> = ComponentType<EventProps<E>>;

export interface Components<E> extends Partial<Omit<ViewComponents<E>, 'event'>> {
  /** One component for all views, or one per view. */
  event?: EventComponent<E> | Partial<Record<string, EventComponent<E>>>;
}

export type EventHandler<E> = (event: E, click: MouseEvent<HTMLElement>) => void;

/** Props that the calendar passes to its view unchanged. */
export interface PassThroughProps<E> {
  selected?: E;
  selectable?: Selectable;
  longPressThreshold?: number;
  rtl?: boolean;
  /** Whether the month view lists the events that don't fit a day in an overlay. */
  popup?: boolean;
  /** Whether timed events of a day or longer go into the time columns, not the all-day row. */
  showMultiDayTimes?: boolean;
  /** Minutes per time slot. */
  step?: number;
  /** Time slots per gutter row. */
  timeslots?: number;
  min?: Date;
  max?: Date;
  scrollToTime?: Date;
  /** A fixed width for the time gutter, which is otherwise measured. */
  width?: number;
  /** Days in the agenda. */
  length?: number;
  resources?: readonly object[];
  disabledAllDayToggle?: boolean;
  getLunar?(date: Date): string;
  onSelectEvent?: EventHandler<E>;
  onDoubleClickEvent?: EventHandler<E>;
  onSelectSlot?(slot: SlotInfo): void;
  onStartSelect?(): void;
  onDrillDown?(date: Date, view: string): void;
  onShowMore?(events: E[], date: Date): void;
  onOverlayChange?(isOpen: boolean): void;
  onViewDidMount?(): void;
  onViewDidUpdate?(): void;
}

export interface ViewProps<E> extends PassThroughProps<E>, EventContext<E> {
  date: Date;
  events: readonly E[];
  className?: string;
  getNow(): Date;
  getDrilldownView(date: Date): string | undefined;
  onNavigate(action: NavigateAction, date?: Date): void;
}

export interface ViewOptions {
  localizer: DateLocalizer;
  length?: number;
}

/** What the calendar needs to know about a view without rendering it. */
export interface ViewStatics {
  range(date: Date, options: ViewOptions): Date[] | DateRange;
  navigate(date: Date, action: NavigateAction, options?: Partial<ViewOptions>): Date;
  title(date: Date, options: ViewOptions): string;
}

export type ViewComponent<E> = ((props: ViewProps<E>) => ReactNode) & ViewStatics;

export type ViewsProp<E> = readonly string[] | Readonly<Record<string, boolean | ViewComponent<E>>>;
