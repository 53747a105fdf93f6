import { CalendarFreeBusyPeriodType } from 'corvane-interface';
import type { ScheduleItem } from 'corvane-request-routes';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';

const { NONE, FREE, BUSY, HOLIDAY } = CalendarFreeBusyPeriodType;

const statesByStatus = new Map<string, CalendarFreeBusyPeriodType>([
  ['busy', BUSY],
  ['tentative', BUSY],
  ['free', FREE],
  ['oof', HOLIDAY],
]);

/** A window of time, cut into equal cells. */
export interface TimeConfig {
  start: number;
  intervalMS: number;
  intervalCount: number;
}

export interface MeetingPeriod {
  startTimestamp: number;
  endTimestamp: number;
}

/** The day of an instant in half hours: 46 or 50 of them when the clocks change. */
export function getDayTimeConfig(timestamp: number, zone: SafeTimeZoneInfo): TimeConfig {
  const day = dayjs.safeTz(timestamp, zone);
  const start = day.startOf('day').valueOf();
  const intervalMS = 30 * 60_000;
  const intervalCount = Math.round((day.endOf('day').valueOf() - start) / intervalMS);
  return { start, intervalMS, intervalCount };
}

export const readState = (status: string) => statesByStatus.get(status) ?? NONE;

export function isTaken(state: CalendarFreeBusyPeriodType | undefined): boolean {
  return state === BUSY || state === HOLIDAY;
}

/** The first item that makes a cell busy or away wins. */
export function convertScheduleItemsToPeriods(
  items: readonly ScheduleItem[],
  beginTimestamp: number,
  interval: number,
  intervalCount: number,
): CalendarFreeBusyPeriodType[] {
  const cells = Array<CalendarFreeBusyPeriodType>(intervalCount).fill(NONE);
  const toCell = (time: string) => (dayjs(time).valueOf() - beginTimestamp) / interval;
  for (const { startTime, endTime, status } of items) {
    if (!startTime?.time || !endTime?.time) continue;
    const end = Math.min(intervalCount, toCell(endTime.time));
    for (let index = Math.max(0, Math.floor(toCell(startTime.time))); index < end; index++) {
      if (!isTaken(cells[index])) cells[index] = readState(status);
    }
  }
  return cells;
}
