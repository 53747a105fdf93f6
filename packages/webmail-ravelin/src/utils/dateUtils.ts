import { getMessage } from '../i18n/ravelinI18next.ts';

const months = [
  'january',
  'february',
  'march',
  'april',
  'may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
];
const days = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

export const now = (): number => Date.now();

export function getLunarMonthNames(): string[] {
  return months.map((month) => getMessage(`display.date.lunar.month.${month}`));
}

/** From Sunday on: seven full names, seven short ones, and the seven shortest. */
export function getDayNames(): string[] {
  return ['full', 'short', 'shortest'].flatMap((length) =>
    days.map((day) => getMessage(`display.date.week.${length}.${day}`)),
  );
}

/** The longest run of digits at `position` whose length is between the bounds. */
export function getIntByRange(
  text: string,
  position: number,
  minLength: number,
  maxLength: number,
): string | undefined {
  const digits = /^\d*/.exec(text.slice(position, position + maxLength))?.[0] ?? '';
  return digits.length >= minLength ? digits : undefined;
}

/**
 * Changes the date itself. Where the target month has no such day, the result is the start of its
 * last day.
 */
export function addMonthsToDate(date: Date, count: number): Date {
  const day = date.getDate();
  date.setMonth(date.getMonth() + count);
  if (date.getDate() !== day) {
    date.setDate(0);
    date.setHours(0, 0);
  }
  return date;
}

export interface DateRecord {
  y: number;
  /** From 1 on. */
  m: number;
  d: number;
}

/** Reads `year|month|day` from the element's `_ymd` attribute. */
export function getDateObjFromNode(element: Element): DateRecord | undefined {
  const parts = element.getAttribute('_ymd')?.split('|').map(Number) ?? [];
  const [y, m, d] = parts;
  if (parts.length !== 3 || y === undefined || m === undefined || d === undefined) return undefined;
  return { y, m, d };
}

const generalFormats = ['y-M-d', 'MMM d, y', 'MMM d,y', 'y-MMM-d', 'd-MMM-y', 'MMM d'];
const monthFirstFormats = ['M/d/y', 'M-d-y', 'M.d.y', 'MMM-d', 'M/d', 'M-d'];
const dayFirstFormats = ['d/M/y', 'd-M-y', 'd.M.y', 'd-MMM', 'd/M', 'd-M'];

/** Reads a date in one of the usual formats. Without a year, it is in the current one. */
export function parseDate(text: string, prefersDayFirst = false): Date | undefined {
  const formats = [
    ...generalFormats,
    ...(prefersDayFirst ? dayFirstFormats : monthFirstFormats),
    ...(prefersDayFirst ? monthFirstFormats : dayFirstFormats),
  ];
  for (const format of formats) {
    const date = readDate(text.trim(), format);
    if (date) return date;
  }
  return undefined;
}

const fieldPatterns: Record<string, string> = {
  y: '(?<y>\\d{4}|\\d{2})',
  M: '(?<M>\\d{1,2})',
  MMM: '(?<MMM>[a-z]{3,})\\.?',
  d: '(?<d>\\d{1,2})',
};

function readDate(text: string, format: string): Date | undefined {
  const pattern = format
    .replace(/\./g, '\\.')
    .replace(/y|MMM|M|d/g, (field) => fieldPatterns[field] ?? '');
  const fields = new RegExp(`^${pattern}$`, 'i').exec(text)?.groups;
  if (!fields) return undefined;
  const name = fields.MMM?.toLowerCase();
  const month = name ? months.findIndex((full) => full.startsWith(name)) : Number(fields.M) - 1;
  const year = fields.y ? expandYear(fields.y) : new Date().getFullYear();
  const date = new Date(year, month, Number(fields.d));
  const isReal = date.getMonth() === month && date.getDate() === Number(fields.d);
  return isReal ? date : undefined;
}

function expandYear(year: string): number {
  if (year.length === 4) return Number(year);
  return Number(year) + (Number(year) > 70 ? 1900 : 2000);
}
