/*
 * Turns dates and date ranges into text by resolving a format name and passing the outcome to a
 * date library. The constructor lays overrides over the spec's defaults. A resolved format is
 * either a pattern string, which goes to the library, or a function, which receives the localizer
 * itself and may call it again with simpler patterns.
 */
import type { DateRange } from '../utils/dates.ts';
import { defaultMessages, type Messages } from './messages.ts';

type FormatFunction<Value> = (
  value: Value,
  culture: string | undefined,
  localizer: DateLocalizer,
) => string;
export type DateFormat = string | FormatFunction<Date>;
export type RangeFormat = FormatFunction<DateRange>;

export const rangeFormatNames = [
  'selectRangeFormat',
  'eventTimeRangeFormat',
  'eventTimeRangeStartFormat',
  'eventTimeRangeEndFormat',
  'dayRangeHeaderFormat',
  'agendaHeaderFormat',
  'agendaTimeRangeFormat',
] as const;
export type RangeFormatName = (typeof rangeFormatNames)[number];

export type DateFormatName =
  | 'dateFormat'
  | 'dayFormat'
  | 'weekdayFormat'
  | 'currentTimeFormat'
  | 'timeGutterFormat'
  | 'monthHeaderFormat'
  | 'dayHeaderFormat'
  | 'agendaDateFormat'
  | 'agendaTimeFormat';

export type Formats = Record<DateFormatName, DateFormat> & Record<RangeFormatName, RangeFormat>;

interface LocalizerSpec {
  formats: Formats;
  firstOfWeek(culture?: string): number;
  format(value: Date, pattern: string, culture?: string): string;
}

interface LocalizerOverrides {
  culture?: string;
  formats?: Partial<Formats>;
  messages?: Partial<Messages>;
}

/** Formats dates and ranges by format name, on top of any date library. */
export class DateLocalizer {
  readonly formats: Formats;
  readonly messages: Messages;
  readonly culture: string | undefined;
  readonly #spec: LocalizerSpec;

  constructor(spec: LocalizerSpec, { culture, formats, messages }: LocalizerOverrides = {}) {
    this.#spec = spec;
    this.culture = culture;
    // Later spreads win. A name given explicitly as undefined also replaces its default, so leave
    // out the names that should keep theirs.
    this.formats = { ...spec.formats, ...formats };
    this.messages = { ...defaultMessages, ...messages };
  }

  /**
   * Starts again from the spec, not from this instance: a culture, format or message set by an
   * earlier override is lost unless it is passed again.
   */
  withOverrides(overrides: LocalizerOverrides): DateLocalizer {
    return new DateLocalizer(this.#spec, overrides);
  }

  /** 0 for Sunday, 1 for Monday and so on. */
  firstOfWeek(culture = this.culture): number {
    return this.#spec.firstOfWeek(culture);
  }

  /** Anything but a format name is passed to the date library as a pattern. */
  format(value: Date, format: DateFormatName | (string & {}), culture?: string): string;
  format(value: DateRange, format: RangeFormatName, culture?: string): string;
  format(value: Date | DateRange, name: string, culture = this.culture): string {
    // The value decides the branch, not the name. A range has no pattern fallback, so its name
    // must be a key of the formats.
    if (!(value instanceof Date))
      return this.formats[name as RangeFormatName](value, culture, this);
    // Own keys only, so that a pattern equal to an inherited name such as "toString" still reaches
    // the library as a pattern.
    const format = Object.hasOwn(this.formats, name) ? this.formats[name as DateFormatName] : name;
    return typeof format === 'string'
      ? this.#spec.format(value, format, culture)
      : format(value, culture, this);
  }
}
