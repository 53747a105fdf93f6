import type { OffsetAt } from './offsetAt.ts';
import type { SafeTimeZoneDSTRule, SafeTzDstRule } from './safeTimeZoneInfo.ts';

const minuteMs = 60_000;
const dayMs = 24 * 60 * minuteMs;
const weekMs = 7 * dayMs;
const weekdays = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA'];

/** The offsets that a daylight-saving rule describes, or nothing for a rule that makes no sense. */
export function offsetsOfDstRule({
  dstStart,
  dstEnd,
  dstSavingMinutes,
  standardOffsetMinutes,
}: SafeTzDstRule): OffsetAt | undefined {
  if (!isUsable(dstStart) || !isUsable(dstEnd)) return undefined;
  const standardOffset = Math.ceil(standardOffsetMinutes);
  const dstOffset = Math.ceil(standardOffsetMinutes + dstSavingMinutes);

  return (instantMs) => {
    const year = new Date(instantMs + standardOffset * minuteMs).getUTCFullYear();
    if (year < dstStart.startTime.year) return standardOffset;
    // Each change is told by the clock that it ends.
    const start = changeOfYear(dstStart, year) - standardOffset * minuteMs;
    const end = changeOfYear(dstEnd, year) - dstOffset * minuteMs;
    const isInDst =
      start < end ? instantMs >= start && instantMs < end : instantMs >= start || instantMs < end;
    return isInDst ? dstOffset : standardOffset;
  };
}

function isUsable({ rule: { byMonth, byWeekday } }: SafeTimeZoneDSTRule): boolean {
  const nth = Math.abs(byWeekday.nth);
  return byMonth >= 1 && byMonth <= 12 && nth >= 1 && nth <= 5 && weekdayNumber(byWeekday) >= 0;
}

/** Takes "SU" as well as "Sunday". */
function weekdayNumber({ weekday }: { weekday: string }): number {
  return weekdays.indexOf(weekday.slice(0, 2).toUpperCase());
}

/** The wall-clock time of the change in a year, as if it were UTC. */
function changeOfYear({ startTime, rule }: SafeTimeZoneDSTRule, year: number): number {
  const { byMonth, byWeekday } = rule;
  const { hour, minute, second } = startTime;
  const firstOfMonth = Date.UTC(year, byMonth - 1, 1);
  const firstOfNextMonth = Date.UTC(year, byMonth, 1);
  const daysToWeekday = (from: number) =>
    (weekdayNumber(byWeekday) - new Date(from).getUTCDay() + 7) % 7;

  // A negative ordinal counts from the end of the month.
  const day =
    byWeekday.nth > 0
      ? firstOfMonth + daysToWeekday(firstOfMonth) * dayMs + (byWeekday.nth - 1) * weekMs
      : firstOfNextMonth + daysToWeekday(firstOfNextMonth) * dayMs + byWeekday.nth * weekMs;
  const timeOfDay = (hour * 3600 + minute * 60 + second) * 1000;
  // A month without a fifth one has its change on the fourth.
  if (day >= firstOfNextMonth) return day - weekMs + timeOfDay;
  if (day < firstOfMonth) return day + weekMs + timeOfDay;
  return day + timeOfDay;
}
