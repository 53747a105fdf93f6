import { dayjs } from 'corvane-utils';

/** A whole date in figures. While somebody types, a shorter one may still go on. */
const wholeDate = /^(?:\d{4}\D\d\d\D\d\d|\d{1,2}\D\d{1,2}\D\d{4})$/;

const getLocale = () => dayjs.Ls[dayjs.locale()];

/** Whether "3/6/2031" is in June. English has no order that all of its readers share. */
function isDayFirst(): boolean {
  const format = getLocale()?.formats?.L;
  if (format) return format.startsWith('D');
  const region = navigator.languages.find((language) => language.startsWith('en-'));
  const parts = new Intl.DateTimeFormat(region ?? 'en-US').formatToParts();
  return parts.find(({ type }) => type === 'day' || type === 'month')?.type === 'day';
}

const toWord = (name: string) => name.toLowerCase().replace(/\.$/, '');

/** Returns the months that a name or its beginning can stand for, from 1. */
function readMonthName(word: string): number[] {
  const { months = [], monthsShort = [] } = getLocale() ?? {};
  // Where names change beside a day, the library has functions that hold the lists of both forms.
  const names = [months, monthsShort].flatMap((list) => Object.values(list).flat());
  return names.flatMap((name, index) =>
    word.length >= 3 && !/\d/.test(name) && toWord(name).startsWith(word) ? (index % 12) + 1 : [],
  );
}

/** Returns the month that a text names, from 1, `undefined` if it names none, and NaN if it names several. */
function findNamedMonth(text: string): number | undefined {
  const words = (text.match(/[\p{L}\p{M}.]+/gu) ?? []).map(toWord);
  const weekdays = getLocale()?.weekdaysShort?.map(toWord);
  // "mar." is a Tuesday in "mar. 6 oct.", and may be in March without another month.
  const others = words.filter((word) => !weekdays?.includes(word)).flatMap(readMonthName);
  const months = new Set(others.length > 0 ? others : words.flatMap(readMonthName));
  return months.size > 1 ? Number.NaN : [...months][0];
}

/** In Thailand 2026 is 2569, and "26" could be either kind of year. */
const buddhistYears = 543;

function toYear(text: string): number {
  const year = Number(text);
  const isThai = dayjs.locale() === 'th';
  if (text.length === 4) return isThai && year > 2400 ? year - buddhistYears : year;
  return isThai ? Number.NaN : year + (year > 68 ? 1900 : 2000);
}

function toNearDay(year: string, month: number, day: number) {
  const date = [toYear(year), month, day].map((part) => String(part).padStart(2, '0')).join('-');
  const read = dayjs(`${date}T12:00`);
  return read.format('YYYY-MM-DD') === date ? read : undefined;
}

interface ReadingOptions {
  /** Whether a year of two digits is one until today, as that of a birthday is. */
  isPast?: boolean;
}

/** Reads a day as users of the present language type it, such as "3/6/2031", "6.3.31" or "March 6, 2031". */
export function readTypedDay(text: string, { isPast = false }: ReadingOptions = {}) {
  const toDay = (year: string, month: number, day: number) => {
    const read = toNearDay(year, month, day);
    const isWrongCentury = isPast && year.length === 2 && read?.isAfter(dayjs(), 'day');
    return isWrongCentury ? toNearDay(`19${year}`, month, day) : read;
  };
  const numbers = text.match(/(?<![a-z])\d+/gi) ?? [];
  const namedMonth = findNamedMonth(text);
  const isYearFirst =
    numbers[0]?.length === 4 ||
    (numbers.at(-1)?.length !== 4 && getLocale()?.formats?.L?.startsWith('Y'));
  const [year = '', ...others] = isYearFirst ? numbers : numbers.toReversed();
  if (![2, 4].includes(year.length)) return undefined;
  const [first = 0, second = 0, ...more] = (isYearFirst ? others : others.toReversed()).map(Number);
  if (more.length > 0) return undefined;
  if (namedMonth !== undefined) return second ? undefined : toDay(year, namedMonth, first);
  const [monthFirst, dayFirst] = [toDay(year, first, second), toDay(year, second, first)];
  if (isYearFirst) return monthFirst;
  return text.includes('.') || isDayFirst() ? (dayFirst ?? monthFirst) : (monthFirst ?? dayFirst);
}

/** The same for a text that is still being typed. */
export const readWholeDay = (text: string) =>
  wholeDate.test(text.trim()) ? readTypedDay(text) : undefined;
