import { ConfigProvider } from 'antd';
import { dayjs } from 'corvane-utils';
import { useContext, useMemo } from 'react';
import { useTimeZone } from '#web/hooks/index.ts';

/**
 * The `locale` of every date picker. A picker takes the first day of the week from it, so the day
 * that the user has chosen needs a locale of its own.
 */
export function usePickerLocale() {
  const texts = useContext(ConfigProvider.ConfigContext).locale?.DatePicker;
  const weekStart = useTimeZone().startDayOfWeek;
  return useMemo(() => {
    const language = dayjs.locale();
    const base = dayjs.Ls[language];
    if (!texts || !base) return undefined;
    const locale = `${language}-week${weekStart}`;
    dayjs.locale({ ...base, name: locale, weekStart }, undefined, true);
    return { ...texts, lang: { ...texts.lang, locale } };
  }, [texts, weekStart]);
}
