import 'dayjs/locale/id.js';
import 'dayjs/locale/ja.js';
import 'dayjs/locale/ko.js';
import 'dayjs/locale/ms.js';
import 'dayjs/locale/ne.js';
import 'dayjs/locale/th.js';
import 'dayjs/locale/vi.js';
import 'dayjs/locale/zh-cn.js';
import 'dayjs/locale/zh-hk.js';
import 'dayjs/locale/zh-tw.js';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { ConfigType, Dayjs } from 'dayjs';
import { dates, localeDataLocalizer } from 'pall-calendar';

// Day.js keeps one locale for the whole page, so ours is passed with each value instead.
let locale = 'en';
let timeZone: SafeTimeZoneInfo | undefined;

export const localizer = localeDataLocalizer(dayjs);

// Day.js has "28 Th12 2026", which isn't how Vietnamese writes dates.
const { vi } = dayjs.Ls;
if (vi) {
  Object.assign(vi, { monthsShort: vi.months?.map((month) => month.replace('tháng', 'thg')) });
  Object.assign(vi.formats, { ll: 'DD/MM/YYYY' });
}

/** Takes the first of the codes for which a Day.js locale is loaded, by the viewer or its host. */
export function setDateLocale(...languageCodes: string[]): void {
  const names = languageCodes.flatMap((code) => {
    const name = code.toLowerCase().replaceAll('_', '-');
    return [name, name.replace(/-.*/, '')];
  });
  locale = names.find((name) => Object.hasOwn(dayjs.Ls, name)) ?? 'en';
}

/** Switches to a copy of the current locale whose weeks begin on this day. */
export function setWeekStart(weekStart: number): void {
  const base = dayjs.Ls[locale];
  if (!base || (base.weekStart ?? 0) === weekStart) return;
  locale = dayjs.locale(
    { ...base, name: `${locale}-week${weekStart}`, weekStart },
    undefined,
    true,
  );
}

export const getDateLocale = () => locale;

/** Applies to the grid as well. Without a zone, everything follows the device. */
export function setTimeZone(zone: SafeTimeZoneInfo | undefined): void {
  timeZone = zone;
  dates.setTimeZone(zone);
}

export const inZone = (value: ConfigType, zone: SafeTimeZoneInfo | undefined): Dayjs =>
  zone ? dayjs.safeTz(value, zone) : dayjs(value);

/** An instant in the current time zone; a text is the time that its clocks show. */
export const kitDate = (value?: ConfigType): Dayjs => inZone(value, timeZone).locale(locale);

/** "HH:mm". Every event of a view needs it, so it avoids Day.js. */
export const formatEventClock = (date: Date) => dates.toWallClock(date).toISOString().slice(11, 16);
