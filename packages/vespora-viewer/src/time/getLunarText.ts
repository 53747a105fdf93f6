/*
 * Labels dates in the Chinese calendar, with one cached formatter per locale. The switch affects
 * only `isLunarShown`; `getLunarText` doesn't consult it, so checking that first is up to the
 * caller.
 */
import { dates } from 'pall-calendar';
import { getLanguageKey, isChinese } from '../i18n/kitI18n.ts';

const dayNames = (
  '初一 初二 初三 初四 初五 初六 初七 初八 初九 初十 十一 十二 十三 十四 十五 ' +
  '十六 十七 十八 十九 二十 廿一 廿二 廿三 廿四 廿五 廿六 廿七 廿八 廿九 三十'
).split(' ');

const formats = new Map<string, Intl.DateTimeFormat>();
let isEnabled = true;

export function setLunarEnabled(enabled: boolean): void {
  isEnabled = enabled;
}

export const isLunarShown = () => isEnabled && isChinese({ simplifiedOnly: false });

function getFormat(): Intl.DateTimeFormat {
  const locale = `${getLanguageKey().replace('_', '-')}-u-ca-chinese`;
  const format =
    formats.get(locale) ??
    new Intl.DateTimeFormat(locale, { month: 'long', day: 'numeric', timeZone: 'UTC' });
  formats.set(locale, format);
  return format;
}

/** The day in the Chinese calendar; the first day of a month shows the month's name. */
export function getLunarText(date: Date): string {
  // The formatter works in UTC, so it needs a date whose UTC fields hold the wall-clock time.
  const parts = getFormat().formatToParts(dates.toWallClock(date));
  const read = (type: string) => parts.find((part) => part.type === type)?.value ?? '';
  const day = Number(read('day'));
  // Day 15 reads `dayNames[14]`, 十五; a day without a name shows the formatter's own text.
  return day === 1 ? read('month') : (dayNames[day - 1] ?? read('day'));
}
