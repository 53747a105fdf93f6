import { dayjs } from 'corvane-utils';

export const timeUnits = ['day', 'week', 'month', 'year'] as const;
export type TimeUnit = (typeof timeUnits)[number];

export type ExportTimeRange =
  { type: 'all' } | { type: 'olderThan'; amount: number; unit: TimeUnit };

export function isSupportedTime(time: number): boolean {
  return Number.isSafeInteger(time) && new Date(time).getTime() > 0;
}

/** A day that the target month lacks becomes that month's last. */
export function subtractCalendarMonths(date: Date, months: number): Date {
  return dayjs(date).subtract(months, 'month').toDate();
}

/** The local midnight that ends the day which lies this far back. */
export function calculateMailExportEndTimeExclusive({
  now,
  amount,
  unit,
}: {
  now: number;
  amount: number;
  unit: TimeUnit;
}): number {
  const months = { day: 0, week: 0, month: amount, year: 12 * amount }[unit];
  const days = { day: amount, week: 7 * amount, month: 0, year: 0 }[unit];
  const cutoff = subtractCalendarMonths(new Date(now), months);
  // The day comes first: where clocks skip midnight, that hour would carry over to the next day.
  cutoff.setDate(cutoff.getDate() - days + 1);
  return cutoff.setHours(0, 0, 0, 0);
}

export function getTaskEndTimeDisplay({ endTimeExclusive }: { endTimeExclusive?: number }) {
  const end = dayjs(endTimeExclusive ?? Number.NaN);
  if (!end.isValid()) return undefined;
  return end.isSame(end.startOf('day'))
    ? ({ type: 'before', date: end.format('YYYY-MM-DD') } as const)
    : ({ type: 'through', dateTime: end.subtract(1, 'ms').format('YYYY-MM-DD HH:mm:ss') } as const);
}
