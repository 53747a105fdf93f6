/*
 * Adapts Day.js to DateLocalizer. It first installs the two plugins that the rest relies on:
 * localizedFormat for the patterns "L" and "LT", and utc for the clock used when formatting.
 */
import type dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat.js';
import utc from 'dayjs/plugin/utc.js';
import { toWallClock } from '../utils/dates.ts';
import { createRangeFormats } from './createRangeFormats.ts';
import { DateLocalizer } from './DateLocalizer.ts';

/** A localizer over Day.js. Its cultures are the names of loaded locales, such as "zh-cn". */
export function localeDataLocalizer(library: typeof dayjs): DateLocalizer {
  library.extend(localizedFormat);
  library.extend(utc);
  return new DateLocalizer({
    formats: {
      dateFormat: 'DD',
      dayFormat: 'DD ddd',
      weekdayFormat: 'ddd',
      currentTimeFormat: 'h a',
      timeGutterFormat: 'LT',
      monthHeaderFormat: 'MMMM YYYY',
      dayHeaderFormat: 'dddd MMM DD',
      agendaDateFormat: 'ddd MMM DD',
      agendaTimeFormat: 'LT',
      ...createRangeFormats({ date: 'L', time: 'LT', monthAndDay: 'MMMM DD', day: 'DD' }),
    },
    // A locale that isn't loaded or names no week start counts as starting on Sunday.
    firstOfWeek: (culture = library.locale()) => library.Ls[culture]?.weekStart ?? 0,
    format(value, pattern, culture) {
      // In UTC mode Day.js adds no local offset to the fields of the converted value.
      const clock = library.utc(toWallClock(value));
      // Setting the locale on an instance returns a copy, so the global locale stays as it is.
      return (culture ? clock.locale(culture) : clock).format(pattern);
    },
  });
}
