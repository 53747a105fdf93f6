/*
 * Turns a picked slot, or the hour after the current one, into the times of a draft event.
 * `getDraftForSlot` covers the days of an all-day slot to their end, and borrows hours from
 * `getNextHour` for a month slot.
 */
import { dates, type SlotInfo } from 'pall-calendar';
import { CalendarViewMode } from '../model/enums.ts';
import type { DraftEvent } from '../model/types.ts';
import { kitDate } from '../time/kitDate.ts';

/** The hour that follows the current one, on the given days. */
export function getNextHour(startDay: Date, endDay: Date) {
  const hour = Math.floor(dates.minutesOfDay(new Date()) / 60);
  // At 11:20 `hour` is 11, which gives 12:00 to 13:00.
  return {
    start: dates.atMinutes(startDay, (hour + 1) * 60),
    end: dates.atMinutes(endDay, (hour + 2) * 60),
  };
}

export function getDraftForSlot(
  { start, end, allDay, action }: Omit<SlotInfo, 'slots'>,
  viewMode: CalendarViewMode,
): DraftEvent | undefined {
  // The click before it has already been reported as a slot of its own.
  if (action === 'doubleClick') return undefined;
  if (allDay) {
    const lastMoment = kitDate(end).endOf('day').toDate();
    return { isAllDay: true, start: dates.startOf(start, 'day'), end: lastMoment };
  }
  if (viewMode === CalendarViewMode.MONTH) return { isAllDay: true, ...getNextHour(start, end) };
  return { isAllDay: false, start, end };
}
