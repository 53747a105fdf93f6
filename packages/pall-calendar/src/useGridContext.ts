/*
 * Turns the calendar's mostly optional props into the complete context that the toolbar and the
 * views read, checking several of them with `checkProp` on the way. The localizer and the
 * accessors keep their identity between renders as long as their inputs do, whereas the getters
 * and the components are new objects on each render.
 */
import { type ComponentType, type CSSProperties, useMemo } from 'react';
import { NoopWrapper } from './defaultComponents.tsx';
import { type DateLocalizer, type Formats, rangeFormatNames } from './localizers/DateLocalizer.ts';
import type { Messages } from './localizers/messages.ts';
import { checkProp, isComponent } from './propContracts.ts';
import type {
  Components,
  ElementProps,
  EventElementProps,
  EventProps,
  Getters,
  ViewComponents,
  ViewsProp,
} from './types.ts';
import { type Accessor, type Accessors, wrapAccessor } from './utils/accessors.ts';
import { getViewNames } from './views.ts';

/** The calendar's props that reach a view only through its context. */
export interface ContextProps<E> {
  localizer: DateLocalizer;
  culture?: string;
  formats?: Partial<Formats>;
  messages?: Partial<Messages>;
  components?: Components<E>;
  idAccessor?: Accessor<E, string | number>;
  titleAccessor?: Accessor<E, string>;
  startAccessor?: Accessor<E, Date>;
  endAccessor?: Accessor<E, Date>;
  allDayAccessor?: Accessor<E, boolean>;
  /**
   * Reads the resource's id from an event, by default from `resourceId`. The two accessors below
   * read from the resource object itself, by default from `id` and `title`.
   */
  resourceAccessor?: Accessor<E, unknown>;
  resourceIdAccessor?: Accessor<object, unknown>;
  resourceTitleAccessor?: Accessor<object, string>;
  eventPropGetter?(event: E, start: Date, end: Date, isSelected: boolean): EventElementProps;
  dayPropGetter?(date: Date): ElementProps;
  /** The style of the box over the time slots that are being selected. */
  selectingPropGetter?(): CSSProperties;
}

/**
 * An omitted accessor falls back to the field's own name. The check runs on each render, but the
 * wrapper is rebuilt only for a new accessor, so an inline function gives a new wrapper, and with
 * it a new accessors object, each time.
 */
function useAccessor<Source extends object, Value>(
  field: string,
  accessor: Accessor<Source, Value> = field,
) {
  checkProp(`${field}Accessor`, 'accessor', accessor);
  return useMemo(() => wrapAccessor(accessor), [accessor]);
}

function useAccessors<E extends object>(props: ContextProps<E>): Accessors<E> {
  const id = useAccessor('id', props.idAccessor);
  const title = useAccessor('title', props.titleAccessor);
  const start = useAccessor('start', props.startAccessor);
  const end = useAccessor('end', props.endAccessor);
  const allDay = useAccessor('allDay', props.allDayAccessor);
  const resource = useAccessor('resourceId', props.resourceAccessor);
  const resourceId = useAccessor('id', props.resourceIdAccessor);
  const resourceTitle = useAccessor('title', props.resourceTitleAccessor);
  return useMemo(
    () => ({ id, title, start, end, allDay, resource, resourceId, resourceTitle }),
    [id, title, start, end, allDay, resource, resourceId, resourceTitle],
  );
}

/**
 * `event` may be one component for all views or a map by view name. With `{ week: A }`, the view
 * `week` gets `A`, and a view without an entry gets `undefined`.
 */
function resolveComponents<E>(view: string, { event, ...others }: Components<E> = {}) {
  checkProp('components.event', 'eventComponent', event);
  const isForAllViews = (value: unknown): value is ComponentType<EventProps<E>> =>
    isComponent(value);
  // The given components are spread after the no-op wrappers so that they win, and `event` comes
  // last because it has to be resolved for the view first.
  const components: ViewComponents<E> = {
    eventWrapper: NoopWrapper,
    eventContainerWrapper: NoopWrapper,
    weekWrapper: NoopWrapper,
    dayWrapper: NoopWrapper,
    dateCellWrapper: NoopWrapper,
    ...others,
    event: isForAllViews(event) ? event : event?.[view],
  };
  return components;
}

/** Derives what the toolbar and the views read from the calendar's props. */
export function useGridContext<E extends object>(
  props: ContextProps<E>,
  view: string,
  views: ViewsProp<E>,
) {
  const { localizer: base, culture, formats, messages } = props;
  checkProp('views', 'views', views);
  // The range formats are checked inside the memo, so only when an input changes. Inline objects
  // for `formats` or `messages` make a new localizer on each render.
  const localizer = useMemo(() => {
    for (const name of rangeFormatNames) checkProp(name, 'dateRangeFormat', formats?.[name]);
    return base.withOverrides({ culture, formats, messages });
  }, [base, culture, formats, messages]);
  // The fallbacks return empty objects, so a view can call each getter and read the result without
  // testing whether the prop was given.
  const getters: Getters<E> = {
    eventProp: props.eventPropGetter ?? (() => ({})),
    dayProp: props.dayPropGetter ?? (() => ({})),
    selectingProp: props.selectingPropGetter ?? (() => ({})),
  };
  return {
    localizer,
    getters,
    accessors: useAccessors(props),
    components: resolveComponents(view, props.components),
    viewNames: getViewNames(views),
  };
}
