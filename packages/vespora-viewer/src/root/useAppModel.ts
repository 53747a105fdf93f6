import type { SafeTimeZoneInfo } from 'corvane-utils';
import { useEffect, useMemo, useState } from 'react';
import { applyLanguage } from '../i18n/applyLanguage.ts';
import { setLunarEnabled } from '../time/getLunarText.ts';
import { getDateLocale, setEventTimeZone, setWeekStart } from '../time/kitDate.ts';
import type { CalendarViewerRootProps } from './rootTypes.ts';
import type { useCalendarModel } from './useCalendarModel.ts';
import type { useDefaultPageModel } from './useDefaultPageModel.ts';
import type { useEventInstanceModel } from './useEventInstanceModel.ts';
import { useStableMethods } from './useStableMethods.ts';

interface AppModelInputs {
  props: CalendarViewerRootProps;
  defaultPageHooks: ReturnType<typeof useDefaultPageModel>;
  eventInstanceHook: ReturnType<typeof useEventInstanceModel>;
  calendarHook: ReturnType<typeof useCalendarModel>;
}

/** The user, the language and the operations that the host calls. */
export function useAppModel(inputs: AppModelInputs) {
  const { props, defaultPageHooks, eventInstanceHook, calendarHook } = inputs;
  const { weekStart, showLunar = true } = props;
  const [myOpenId, setMyOpenId] = useState('');
  const [timeZone, setTimeZone] = useState<SafeTimeZoneInfo>();
  const [chosen, setChosen] = useState<{ code: string; replaces: string | undefined }>();
  const language = chosen && chosen.replaces === props.language ? chosen.code : props.language;

  // Applied while rendering, so that the views below never show another language or zone.
  const culture = useMemo(() => {
    applyLanguage(language);
    if (weekStart !== undefined) setWeekStart(weekStart);
    setLunarEnabled(showLunar);
    setEventTimeZone(timeZone);
    return getDateLocale();
  }, [language, weekStart, showLunar, timeZone]);

  // Another locale may begin its weeks on another day.
  const { followRange } = eventInstanceHook.viewMethod;
  useEffect(() => {
    if (culture) void followRange();
  }, [culture, followRange]);

  const viewMethod = useStableMethods({
    async init() {
      try {
        setMyOpenId((await props.injectApi.users?.getMyOpenId()) ?? '');
      } catch (error) {
        console.error("The user's id could not be loaded.", error);
      }
    },
    updateLocale: (code: string) => setChosen({ code, replaces: props.language }),
    setTimezone: (zone: SafeTimeZoneInfo | undefined) => setTimeZone(zone),
    reload: eventInstanceHook.viewMethod.reload,
    reloadNav: calendarHook.viewMethod.reload,
    getViewState: defaultPageHooks.viewMethod.getViewState,
  });

  return { viewData: { myOpenId, culture }, viewMethod };
}
