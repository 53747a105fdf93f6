/*
 * Describes a row of days by zero-based slot index, with both its first and last day included.
 */
import * as dates from '../utils/dates.ts';

/** The day cells of one row. */
export interface DateSlotMetrics {
  range: readonly Date[];
  first: Date;
  last: Date;
  slots: number;
  getDateForSlot(slot: number): Date;
}

/** `range` holds one or more consecutive days. */
export function getDateSlotMetrics(range: readonly Date[]): DateSlotMetrics {
  const [first] = range;
  if (!first) throw new RangeError('A row needs at least one day.');
  const getDateForSlot = (slot: number) => dates.dayAfter(first, slot);
  const slots = range.length;
  return { range, first, last: getDateForSlot(slots - 1), slots, getDateForSlot };
}

export function getRowRange({ first, last }: DateSlotMetrics): dates.DateRange {
  // The end is the day after the last one: a row from 1 to 7 March ends on 8 March.
  return { start: first, end: dates.dayAfter(last) };
}
