/*
 * Derives seven range formats from four library patterns, so that a localizer supplies only the
 * patterns. Each format calls back into the localizer it is given and passes the culture on, so
 * both ends of a range follow the culture of that one call.
 */
import * as dates from '../utils/dates.ts';
import type { RangeFormat, RangeFormatName } from './DateLocalizer.ts';

const dash = ' — ';

/** Builds all range formats from four patterns of a date library. */
export function createRangeFormats(
  patterns: Record<'date' | 'time' | 'monthAndDay' | 'day', string>,
): Record<RangeFormatName, RangeFormat> {
  const between =
    (pattern: string): RangeFormat =>
    ({ start, end }, culture, localizer) =>
      localizer.format(start, pattern, culture) + dash + localizer.format(end, pattern, culture);

  return {
    selectRangeFormat: between(patterns.time),
    eventTimeRangeFormat: between(patterns.time),
    agendaTimeRangeFormat: between(patterns.time),
    agendaHeaderFormat: between(patterns.date),
    eventTimeRangeStartFormat: ({ start }, culture, localizer) =>
      localizer.format(start, patterns.time, culture) + dash,
    eventTimeRangeEndFormat: ({ end }, culture, localizer) =>
      dash + localizer.format(end, patterns.time, culture),
    dayRangeHeaderFormat: ({ start, end }, culture, localizer) => {
      // Names the month once if both ends share it. With "MMMM DD" and "DD", 3 to 9 March gives
      // "March 03 - 09", but 30 March to 5 April gives "March 30 - April 05".
      const endPattern = dates.eq(start, end, 'month') ? patterns.day : patterns.monthAndDay;
      const first = localizer.format(start, patterns.monthAndDay, culture);
      return `${first} - ${localizer.format(end, endPattern, culture)}`;
    },
  };
}
