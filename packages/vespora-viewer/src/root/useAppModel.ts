/*
 * Holds what the whole viewer shares: the user's id, the language, the time zone and the
 * operations of the handle. Language and zone come from props or from a value set through the
 * handle, and are applied to shared date settings during render. Effects then run in order: the
 * selected day is moved to the new zone first, and only then is the event range checked again.
 */
import { useStableMethods } from 'corvane-component';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { useEffect, useMemo, useRef, useState } from 'react';
import { applyLanguage } from '../i18n/applyLanguage.ts';
import { setLunarEnabled } from '../time/getLunarText.ts';
import { getDateLocale, setTimeZone, setWeekStart } from '../time/kitDate.ts';
import type { CalendarViewerRootProps } from './rootTypes.ts';
import type { useCalendarModel } from './useCalendarModel.ts';
import type { useDefaultPageModel } from './useDefaultPageModel.ts';
import type { useEventInstanceModel } from './useEventInstanceModel.ts';

interface AppModelInputs {
  props: CalendarViewerRootProps;
  defaultPageHooks: ReturnType<typeof useDefaultPageModel>;
  eventInstanceHook: ReturnType<typeof useEventInstanceModel>;
  calendarHook: ReturnType<typeof useCalendarModel>;
}

/** A prop that the handle can replace. */
function useReplaceable<Value>(prop: Value) {
  // The prop is remembered beside the choice, so the choice yields once the host passes another
  // prop. With the prop "en_US", choosing "de_DE" holds until the prop changes. The comparison is
  // by identity, so a new zone object counts as a change too.
  const [chosen, setChosen] = useState<{ value: Value; replaces: Value }>();
  const value = chosen && chosen.replaces === prop ? chosen.value : prop;
  return [value, (next: Value) => setChosen({ value: next, replaces: prop })] as const;
}

/** The user, the language, the time zone and the operations that the host calls. */
export function useAppModel(inputs: AppModelInputs) {
  const { props, defaultPageHooks, eventInstanceHook, calendarHook } = inputs;
  const { weekStart, showLunar = true } = props;
  const [myOpenId, setMyOpenId] = useState('');
  const [language, updateLocale] = useReplaceable(props.language);
  const [timeZone, setTimezone] = useReplaceable(props.timeZone);

  // Applied while rendering, so that the views below never show another language or zone.
  const culture = useMemo(() => {
    applyLanguage(language);
    // Left alone when undefined, so a week start set earlier stays in force.
    if (weekStart !== undefined) setWeekStart(weekStart);
    setLunarEnabled(showLunar);
    setTimeZone(timeZone);
    // Read last, because the calls above decide what it returns.
    return getDateLocale();
  }, [language, weekStart, showLunar, timeZone]);

  const { followTimeZone } = defaultPageHooks.viewMethod;
  const followedZone = useRef(timeZone);
  useEffect(() => {
    // Needs the zone before the change, so the ref is overwritten only afterwards. On the first
    // run both are the same zone.
    followTimeZone(followedZone.current);
    followedZone.current = timeZone;
  }, [timeZone, followTimeZone]);

  // Another locale may begin its weeks on another day, and another zone its days.
  const { followRange } = eventInstanceHook.viewMethod;
  // A string, so that a new but equal zone object triggers no check of the range.
  const clockKey = timeZone && `${timeZone.timeZone} ${timeZone.utcOffsetMinutes}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the range depends on them.
  useEffect(() => void followRange(), [culture, clockKey, followRange]);

  const viewMethod = useStableMethods({
    async init() {
      try {
        // The id stays empty if the host offers no users or the call fails; init itself doesn't
        // reject.
        setMyOpenId((await props.injectApi.users?.getMyOpenId()) ?? '');
      } catch (error) {
        console.error("The user's id could not be loaded.", error);
      }
    },
    updateLocale: (code: string) => updateLocale(code),
    setTimezone: (zone: SafeTimeZoneInfo | undefined) => setTimezone(zone),
    reload: eventInstanceHook.viewMethod.reload,
    reloadNav: calendarHook.viewMethod.reload,
    getViewState: defaultPageHooks.viewMethod.getViewState,
  });

  return { viewData: { myOpenId, culture, clockKey }, viewMethod };
}
