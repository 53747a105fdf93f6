import { dayjs } from 'corvane-utils';

/** A whole date in figures. While somebody types, a shorter one may still go on. */
const wholeDate = /^(?:\d{4}\D\d\d\D\d\d|\d{1,2}\D\d{1,2}\D\d{4})$/;

/** Whether "3/6/2031" is in June. English has no order that all of its readers share. */
function isDayFirst(): boolean {
  const format = dayjs.Ls[dayjs.locale()]?.formats?.L;
  if (format) return format.startsWith('D');
  const region = navigator.languages.find((language) => language.startsWith('en-'));
  const parts = new Intl.DateTimeFormat(region ?? 'en-US').formatToParts();
  return parts.find(({ type }) => type === 'day' || type === 'month')?.type === 'day';
}

/** Returns the month that a name or its beginning stands for, from 1, or 0 for other words. */
function readMonthName(word: string): number {
  const { months = [], monthsShort = [] } = dayjs.Ls[dayjs.locale()] ?? {};
  const names = [...months, ...monthsShort].map((name) => name.toLowerCase());
  const index = names.findIndex((name) => word.length >= 3 && name.startsWith(word.toLowerCase()));
  return index < 0 ? 0 : (index % 12) + 1;
}

function toDay(year: string, month: number, day: number) {
  const shortYear = Number(year) + (Number(year) > 68 ? 1900 : 2000);
  const date = [year.length === 4 ? year : shortYear, month, day]
    .map((part) => String(part).padStart(2, '0'))
    .join('-');
  const read = dayjs(`${date}T12:00`);
  return read.format('YYYY-MM-DD') === date ? read : undefined;
}

/** Reads a day as users of the present language type it, such as "3/6/2031", "6.3.31" or "March 6, 2031". */
export function readTypedDay(text: string) {
  const numbers = text.match(/(?<![a-z])\d+/gi) ?? [];
  const words = text.match(/\p{L}+/gu) ?? [];
  const namedMonth = words.map(readMonthName).find(Boolean);
  const isYearFirst = numbers[0]?.length === 4;
  const [year = '', ...others] = isYearFirst ? numbers : numbers.toReversed();
  if (![2, 4].includes(year.length)) return undefined;
  const [first = 0, second = 0, ...more] = (isYearFirst ? others : others.toReversed()).map(Number);
  if (more.length > 0) return undefined;
  if (namedMonth) return second ? undefined : toDay(year, namedMonth, first);
  const [monthFirst, dayFirst] = [toDay(year, first, second), toDay(year, second, first)];
  if (isYearFirst) return monthFirst;
  return text.includes('.') || isDayFirst() ? (dayFirst ?? monthFirst) : (monthFirst ?? dayFirst);
}

/** The same for a text that is still being typed. */
export const readWholeDay = (text: string) =>
  wholeDate.test(text.trim()) ? readTypedDay(text) : undefined;
