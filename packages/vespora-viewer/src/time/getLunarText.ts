import { isChinese } from '../i18n/kitI18n.ts';

const dayNames = (
  '初一 初二 初三 初四 初五 初六 初七 初八 初九 初十 十一 十二 十三 十四 十五 ' +
  '十六 十七 十八 十九 二十 廿一 廿二 廿三 廿四 廿五 廿六 廿七 廿八 廿九 三十'
).split(' ');

let format: Intl.DateTimeFormat | undefined;
let isEnabled = true;

export function setLunarEnabled(enabled: boolean): void {
  isEnabled = enabled;
}

export const isLunarShown = () => isEnabled && isChinese();

/** The day in the Chinese calendar; the first day of a month shows the month's name. */
export function getLunarText(date: Date): string {
  format ??= new Intl.DateTimeFormat('zh-CN-u-ca-chinese', { month: 'long', day: 'numeric' });
  const parts = format.formatToParts(date);
  const read = (type: string) => parts.find((part) => part.type === type)?.value ?? '';
  const day = Number(read('day'));
  return day === 1 ? read('month') : (dayNames[day - 1] ?? read('day'));
}
