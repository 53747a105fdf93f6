/*
 * Cuts time into the adjoining ranges by which dated mail is grouped, and words their labels. The
 * ranges are built from the newest to the oldest, each one ending where the one before it starts,
 * so they leave no gap and never overlap. They become narrower or vanish where week and month
 * bounds cross, and are reversed at the end for ascending order.
 */
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { TFunction } from 'i18next';
import { upperCaseFirstLetter } from '#web/utils/strings.ts';
import type { SortOrder } from '../sortOptions.ts';

export const MonthRangeCount = 35;

const labelKeys = {
  today: 'mail.list.range.today',
  yesterday: 'mail.list.range.yesterday',
  lastWeek: 'mail.list.range.last.week',
  twoWeeksAgo: 'mail.list.range.two.weeks.ago',
  threeWeeksAgo: 'mail.list.range.three.weeks.ago',
  earlierThisMonth: 'mail.list.range.earlier.this.month',
  earlier: 'mail.list.range.3.years.ago',
} as const;

export type DateLabelHint = keyof typeof labelKeys | 'specificWeekday' | 'specificMonth';

/** ISO strings; `from` is included and `to` is not. */
export type DateRange = { from: string; to: string; labelHint: DateLabelHint };

// The outer ranges are open in effect, so that mail with a wrong date is still listed.
const farFuture = '9999-01-01T00:00:00.000Z';
const farPast = '0001-01-01T00:00:00.000Z';

export function getMailListDateRangeList({
  startTimeStamp,
  safeTimeZone,
  weekStart,
  order,
  monthRangeCount,
}: {
  startTimeStamp: number;
  safeTimeZone: SafeTimeZoneInfo;
  weekStart: number;
  order: SortOrder;
  monthRangeCount: number;
}): DateRange[] {
  // Days are counted on the wall clock, and each bound then takes the offset of its own date.
  const today = dayjs.utc(dayjs.safeTz(startTimeStamp, safeTimeZone).format('YYYY-MM-DD'));
  const ranges: DateRange[] = [];
  let to = farFuture;
  function reachBackTo(day: typeof today, labelHint: DateLabelHint) {
    const from = new Date(day.safeTz(safeTimeZone, true).valueOf()).toISOString();
    // Skips a range that earlier ones already cover. If today is the 15th and the week began on
    // the 13th, `twoWeeksAgo` reaches into the previous month and `earlierThisMonth` is left out.
    // ISO strings in UTC compare correctly as text.
    if (from >= to) return;
    ranges.push({ from, to, labelHint });
    to = from;
  }

  // Adding 7 keeps this from 0 to 6: with a week from Monday (1), Wednesday gives 2 and Sunday (0)
  // gives 6.
  const daysIntoWeek = (today.day() - weekStart + 7) % 7;
  reachBackTo(today, 'today');
  reachBackTo(today.subtract(1, 'day'), 'yesterday');
  // Starts at 2, since today and yesterday have ranges of their own.
  for (let days = 2; days <= daysIntoWeek; days++) {
    reachBackTo(today.subtract(days, 'day'), 'specificWeekday');
  }
  (['lastWeek', 'twoWeeksAgo', 'threeWeeksAgo'] as const).forEach((labelHint, index) => {
    reachBackTo(today.subtract(daysIntoWeek + 7 * (index + 1), 'day'), labelHint);
  });
  const month = today.startOf('month');
  reachBackTo(month, 'earlierThisMonth');
  for (let months = 1; months <= monthRangeCount; months++) {
    reachBackTo(month.subtract(months, 'month'), 'specificMonth');
  }
  ranges.push({ from: farPast, to, labelHint: 'earlier' });
  return order === 'asc' ? ranges.reverse() : ranges;
}

export function getTimeRangeDescription(
  from: string,
  labelHint: DateLabelHint,
  timeZone: SafeTimeZoneInfo,
  t: TFunction,
): string {
  const format = (pattern: string) =>
    upperCaseFirstLetter(dayjs.safeTz(Date.parse(from), timeZone).format(pattern));
  if (labelHint === 'specificWeekday') return format('ddd');
  if (labelHint === 'specificMonth') return format(t('datetime.format.ym'));
  return labelHint in labelKeys ? t(labelKeys[labelHint]) : '';
}
