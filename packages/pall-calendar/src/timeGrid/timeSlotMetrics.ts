import { SLOT_GROUP_HEIGHT } from '../constants.ts';
import type { Box, Point } from '../selection/geometry.ts';
import * as dates from '../utils/dates.ts';
import { clamp } from '../utils/helpers.ts';

/** No event is shown shorter than this, and no gesture makes one. */
export const minEventMinutes = 30;

/** A range and its place in a column, in pixels. */
export interface ColumnRange {
  startDate: Date;
  endDate: Date;
  top: number;
  height: number;
}

export interface TimeSlotOptions {
  /** The column's day with the first and the last time that it shows. */
  min: Date;
  max: Date;
  step: number;
  timeslots: number;
}

export type TimeSlotMetrics = ReturnType<typeof getTimeSlotMetrics>;

/**
 * The time slots of one day. They follow the wall clock, so that 09:00 is level in all columns,
 * also on a day of 23 or 25 hours.
 */
export function getTimeSlotMetrics({ min, max, step, timeslots }: TimeSlotOptions) {
  const firstMinute = dates.minutesOfDay(min);
  const groupMinutes = step * timeslots;
  const groupCount = Math.max(1, Math.ceil((dates.minutesOfDay(max) - firstMinute) / groupMinutes));
  const slotCount = groupCount * timeslots;
  const totalMinutes = slotCount * step;
  const pixelsPerMinute = SLOT_GROUP_HEIGHT / groupMinutes;
  const height = groupCount * SLOT_GROUP_HEIGHT;
  const day = dates.dayNumber(min);

  /** The start of a slot; `slotCount` is the column's end. */
  const getDateForSlot = (slot: number) => dates.atMinutes(min, firstMinute + slot * step);
  const start = getDateForSlot(0);
  const end = getDateForSlot(slotCount);

  function minutesInto(date: Date): number {
    const minutes = (dates.dayNumber(date) - day) * 24 * 60 + dates.minutesOfDay(date);
    return clamp(minutes - firstMinute, 0, totalMinutes);
  }
  const slotsAbove = ({ y }: Point, { top, bottom }: Box) =>
    clamp(((y - top) / (bottom - top)) * slotCount, 0, slotCount);

  return {
    start,
    end,
    slotCount,
    height,
    getDateForSlot,
    /** The slots of each gutter row. */
    get groups(): Date[][] {
      return Array.from({ length: groupCount }, (_, group) =>
        Array.from({ length: timeslots }, (_, slot) => getDateForSlot(group * timeslots + slot)),
      );
    },
    /** The index of the slot that holds the point. */
    slotAtPoint: (point: Point, box: Box) =>
      Math.min(slotCount - 1, Math.floor(slotsAbove(point, box))),
    closestSlotFromPoint: (point: Point, box: Box) =>
      getDateForSlot(Math.round(slotsAbove(point, box))),
    closestSlotFromDate: (date: Date, offset = 0) =>
      getDateForSlot(clamp(Math.floor(minutesInto(date) / step) + offset, 0, slotCount)),
    positionOf: (date: Date) => minutesInto(date) * pixelsPerMinute,
    startsBeforeDay: (date: Date) => date < dates.startOf(min, 'day'),
    startsAfterDay: (date: Date) => date > dates.dayAfter(min),
    getRange(startDate: Date, rangeEnd: Date): ColumnRange {
      const endDate = dates.max(rangeEnd, dates.add(startDate, minEventMinutes, 'minutes'));
      const from = Math.min(minutesInto(startDate), totalMinutes - minEventMinutes);
      const minutes = Math.max(minutesInto(rangeEnd) - from, minEventMinutes);
      return { startDate, endDate, top: from * pixelsPerMinute, height: minutes * pixelsPerMinute };
    },
  };
}
