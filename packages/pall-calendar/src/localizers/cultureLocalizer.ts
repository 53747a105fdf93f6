/*
 * Adapts a culture-aware formatting library to DateLocalizer by supplying default patterns and two
 * small callbacks. Formatting goes straight to the library, while the first day of the week is
 * read from the culture's calendar data.
 */
import { createRangeFormats } from './createRangeFormats.ts';
import { DateLocalizer } from './DateLocalizer.ts';

interface Culture {
  calendar?: { firstDay?: number };
}

export interface CultureLibrary {
  format(value: Date, pattern: string, culture?: string): string;
  /** The current culture. */
  culture(): Culture | undefined;
  findClosestCulture(name: string): Culture | undefined;
}

/** A localizer over a formatting library that knows cultures. */
export function cultureLocalizer(library: CultureLibrary): DateLocalizer {
  return new DateLocalizer({
    formats: {
      dateFormat: 'dd',
      dayFormat: 'ddd dd/MM',
      weekdayFormat: 'ddd',
      currentTimeFormat: 'h a',
      timeGutterFormat: 't',
      monthHeaderFormat: 'Y',
      dayHeaderFormat: 'dddd MMM dd',
      agendaDateFormat: 'ddd MMM dd',
      agendaTimeFormat: 't',
      ...createRangeFormats({ date: 'd', time: 't', monthAndDay: 'MMM dd', day: 'dd' }),
    },
    // Without a name the library's current culture counts. An unknown culture, or one without
    // calendar data, falls back to 0, Sunday.
    firstOfWeek: (name) =>
      (name ? library.findClosestCulture(name) : library.culture())?.calendar?.firstDay ?? 0,
    format: (value, pattern, culture) => library.format(value, pattern, culture),
  });
}
