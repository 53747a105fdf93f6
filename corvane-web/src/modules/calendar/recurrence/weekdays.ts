/*
 * Translates between the weekday list of a recurrence rule and the single choice of an editor,
 * which is one weekday number or a named group. Both directions share the group table, so a group
 * survives the round trip.
 */
import type { RecurrenceRule } from 'corvane-core-sdk';

// Weekdays run from 0 for Sunday to 6 for Saturday.
export const WorkingDayList = [1, 2, 3, 4, 5] as const;
export const WeekendDayList = [0, 6] as const;
export const WholeWeekDayList = [0, 1, 2, 3, 4, 5, 6] as const;

const weekdayGroups = {
  workingDay: WorkingDayList,
  weekend: WeekendDayList,
  calendarDay: WholeWeekDayList,
};

export type WeekdayGroup = keyof typeof weekdayGroups;
export type WeekdayOption = number | WeekdayGroup;
export type WeekdayList = NonNullable<RecurrenceRule['byWeekdayList']>;

/** -1 is the last one. */
export const nthWeekdayOptions = [1, 2, 3, 4, -1] as const;
export type NthWeekdayOption = (typeof nthWeekdayOptions)[number];

export function isNthWeekdayOption(value: unknown): value is NthWeekdayOption {
  return nthWeekdayOptions.some((option) => option === value);
}

/**
 * Compares joined text, so the group lists must stay in ascending order: [5, 1, 2, 3, 4] becomes
 * "1,2,3,4,5" and matches workingDay. A duplicate, an empty list or another mix gives undefined.
 */
export function findWeekdayGroup(weekdays: readonly number[]): WeekdayGroup | undefined {
  const sorted = weekdays.toSorted().join();
  const groups = ['workingDay', 'weekend', 'calendarDay'] as const;
  return groups.find((group) => weekdayGroups[group].join() === sorted);
}

export function toWeekdayList(weekdays: readonly number[]): WeekdayList {
  return weekdays.toSorted().map((weekday) => ({ weekday, nth: 0 }));
}

/**
 * Looks at the weekdays alone and ignores `nth`, so [{ weekday: 0, nth: 2 }] gives 0.
 */
export function convertWeekdayListToWeekdayOption(list: WeekdayList): WeekdayOption | undefined {
  const weekdays = list.map(({ weekday }) => weekday);
  return weekdays.length === 1 ? weekdays[0] : findWeekdayGroup(weekdays);
}

export function convertWeekdayOptionToWeekdayList(option: WeekdayOption): WeekdayList {
  return toWeekdayList(typeof option === 'number' ? [option] : weekdayGroups[option]);
}
