/*
 * Connects an owner's props to one view and the toolbar. The view is looked up by name, and it
 * supplies both the content and the title. Navigation from the toolbar or from within the view
 * takes one path: `moveDate` works out the next date and the owner is told. Nothing changes on
 * screen until the owner passes the new date or view back.
 */
import type { ComponentProps, CSSProperties } from 'react';
import { CalendarRoot } from './CalendarRoot.ts';
import { Navigate, type NavigateAction, Views } from './constants.ts';
import { NoopWrapper } from './defaultComponents.tsx';
import { cultureLocalizer } from './localizers/cultureLocalizer.ts';
import { localeDataLocalizer } from './localizers/localeDataLocalizer.ts';
import { moveDate } from './moveDate.ts';
import { Toolbar } from './Toolbar.tsx';
import type { PassThroughProps, ViewsProp } from './types.ts';
import { type ContextProps, useGridContext } from './useGridContext.ts';
import { classNames } from './utils/helpers.ts';
import { useNow } from './utils/useNow.ts';
import { findView } from './views.ts';

const defaultViews = [Views.MONTH, Views.WEEK, Views.DAY, Views.AGENDA];

export interface CalendarProps<E> extends ContextProps<E>, PassThroughProps<E> {
  events: readonly E[];
  view?: string;
  views?: ViewsProp<E>;
  date?: Date;
  toolbar?: boolean;
  className?: string;
  style?: CSSProperties;
  elementProps?: ComponentProps<'div'>;
  getNow?(): Date;
  onNavigate?(date: Date, view: string, action: NavigateAction): void;
  onView?(view: string): void;
}

/** Shows events as a month, a week, a day or an agenda. The owner holds the view and the date. */
export function Calendar<E extends object>(props: CalendarProps<E>) {
  // `formats`, `messages` and `culture` are taken out so that the view doesn't receive them raw;
  // `useGridContext` gets the complete props.
  const {
    view = Views.MONTH,
    views = defaultViews,
    getNow = () => new Date(),
    toolbar = false,
    className,
    style,
    elementProps,
    formats: _formats,
    messages: _messages,
    culture: _culture,
    ...passThrough
  } = props;
  const { viewNames, ...context } = useGridContext(props, view, views);
  const { localizer } = context;
  const today = useNow('day', getNow);
  // Without a date from the owner, the calendar shows the present day.
  const date = props.date ?? today;
  const View = findView(view, views);
  const CurrentToolbar = context.components.toolbar ?? Toolbar;
  // The title and the step share these options, so an agenda of 3 days is labelled and moved by
  // the same length.
  const viewOptions = { localizer, length: props.length };

  // A view can pass another starting date, such as a day that was clicked. The present is read
  // anew at each call, not taken from the last render.
  function handleNavigate(action: NavigateAction, from = date) {
    const next = moveDate(View, { ...viewOptions, action, date: from, today: getNow() });
    props.onNavigate?.(next, view, action);
  }

  // Undefined means that there is nowhere to drill down to: the day view is already shown, or the
  // owner doesn't offer it.
  const getDrilldownView = () =>
    view !== Views.DAY && viewNames.includes(Views.DAY) ? Views.DAY : undefined;

  return (
    <CalendarRoot
      {...elementProps}
      style={style}
      className={classNames(className, 'vsg-calendar', props.rtl && 'vsg-is-rtl', view)}
    >
      {toolbar && (
        <CurrentToolbar
          date={date}
          view={view}
          views={viewNames}
          label={View.title(date, viewOptions)}
          localizer={localizer}
          onView={(name) => props.onView?.(name)}
          onNavigate={handleNavigate}
        />
      )}
      <View
        {...passThrough}
        {...context}
        date={date}
        getNow={getNow}
        getDrilldownView={getDrilldownView}
        onNavigate={handleNavigate}
      />
    </CalendarRoot>
  );
}

Calendar.cultureLocalizer = cultureLocalizer;
Calendar.localeDataLocalizer = localeDataLocalizer;
Calendar.Views = Views;
Calendar.Navigate = Navigate;
Calendar.move = moveDate;
Calendar.components = {
  eventWrapper: NoopWrapper,
  dayWrapper: NoopWrapper,
  dateCellWrapper: NoopWrapper,
};
