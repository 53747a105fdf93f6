/*
 * Creates the view models, starts them once after mounting and offers them to the views below
 * through the context. The models get the same props, and some also share an emitter through which
 * they can signal each other. The host controls the result from outside through the ref's handle.
 */
import { classNames } from 'pall-calendar';
import { useEffect, useEffectEvent, useImperativeHandle } from 'react';
import { AppContext } from './AppContext.ts';
import { useEventEmitter } from './EventEmitter.ts';
import type { CalendarViewerRootProps, ViewerEvent } from './rootTypes.ts';
import { useAppModel } from './useAppModel.ts';
import { useCalendarModel } from './useCalendarModel.ts';
import { useDateCacheModel } from './useDateCacheModel.ts';
import { useDefaultPageModel } from './useDefaultPageModel.ts';
import { useEventInstanceModel } from './useEventInstanceModel.ts';

/** Holds the state that the calendar's views share. The host lays the views out inside it. */
export function CalendarViewerRoot(props: CalendarViewerRootProps) {
  const { injectApi, className, style, children } = props;
  const event$ = useEventEmitter<ViewerEvent>();
  // The order follows the dependencies: the event model needs the page's view data, and the app
  // model takes three of the other models, so it comes last.
  const defaultPageHooks = useDefaultPageModel({ props, event$ });
  const eventInstanceHook = useEventInstanceModel({
    props,
    event$,
    view: defaultPageHooks.viewData,
  });
  const calendarHook = useCalendarModel({ props });
  const dateCacheHook = useDateCacheModel({ props });
  const appHooks = useAppModel({ props, defaultPageHooks, eventInstanceHook, calendarHook });
  const models = { appHooks, defaultPageHooks, eventInstanceHook, calendarHook, dateCacheHook };

  // As an effect event, this can read the models without being a dependency of the effect, which
  // runs on mount and not on later renders. The asynchronous starts aren't awaited, so none can
  // count on another having finished.
  const start = useEffectEvent(() => {
    void appHooks.viewMethod.init();
    defaultPageHooks.viewMethod.init();
    void calendarHook.viewMethod.init();
    void dateCacheHook.viewMethod.init();
    const { selectedDate } = defaultPageHooks.viewData;
    void eventInstanceHook.viewMethod.init({ selectedDate, calendarId: '' });
  });
  useEffect(() => start(), []);

  const { updateLocale, reload, reloadNav, getViewState, setTimezone } = appHooks.viewMethod;
  const { getRange, showEvent } = defaultPageHooks.viewMethod;
  // The host gets a new handle object whenever one of these methods changes identity, so each
  // method must also be in the dependency list.
  useImperativeHandle(
    props.ref,
    () => ({
      setLocale: updateLocale,
      reload,
      getRange,
      reloadNav,
      getViewState,
      showEvent,
      setTimezone,
    }),
    [updateLocale, reload, getRange, reloadNav, getViewState, showEvent, setTimezone],
  );

  // The context value is a new object on each render, so every view that reads it renders again
  // with this component.
  return (
    <div className={classNames('vespora-viewer', className)} style={style}>
      <AppContext value={{ ...models, injectApi }}>{children}</AppContext>
    </div>
  );
}
