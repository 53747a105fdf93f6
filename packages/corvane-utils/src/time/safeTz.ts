import dayjs, { type ConfigType, type Dayjs, type PluginFunc } from 'dayjs';
import customParseFormat from 'dayjs/plugin/customParseFormat.js';
import { LRUCache } from 'lru-cache';
import { convertDeprecatedTimeZoneId } from './convertDeprecatedTimeZoneId.ts';
import { type OffsetAt, offsetsOfNamedZone } from './offsetAt.ts';
import { offsetsOfDstRule } from './offsetsOfDstRule.ts';
import type { SafeTimeZoneInfo } from './safeTimeZoneInfo.ts';
import { ZonedMoment } from './zonedMoment.ts';

type SafeTzOptions = [timeZone: SafeTimeZoneInfo] | [format: string, timeZone: SafeTimeZoneInfo];

declare module 'dayjs' {
  interface Dayjs {
    /** This instant in a time zone, or with `keepLocalTime` the time that is shown here, there. */
    safeTz(timeZone: SafeTimeZoneInfo, keepLocalTime?: boolean): Dayjs;
  }

  /** An instant in a time zone; a text is the time that the clocks of the zone show. */
  export function safeTz(input: ConfigType, ...options: SafeTzOptions): Dayjs;
}

// A list may show thousands of times in one unknown zone.
const reportedZones = new LRUCache<string, true>({ max: 200 });

export function offsetsOf({ timeZone, utcOffsetMinutes, dstRule }: SafeTimeZoneInfo): OffsetAt {
  const named = offsetsOfNamedZone(convertDeprecatedTimeZoneId(timeZone));
  if (named) return named;
  if (!reportedZones.has(timeZone)) {
    reportedZones.set(timeZone, true);
    console.warn(
      `timezone: ${timeZone} is not supported, fallback to utc offset mode: ${utcOffsetMinutes}`,
    );
  }
  return (dstRule && offsetsOfDstRule(dstRule)) ?? (() => utcOffsetMinutes);
}

const safeTimeZones: PluginFunc = (_option, Moment, factory) => {
  Moment.prototype.safeTz = function (timeZone, keepLocalTime = false) {
    const offsetAt = offsetsOf(timeZone);
    return keepLocalTime
      ? ZonedMoment.whenShown(this.utc(true).valueOf(), offsetAt, this.locale())
      : ZonedMoment.atInstant(this.valueOf(), offsetAt, this.locale());
  };

  function safeTz(input: ConfigType, ...options: SafeTzOptions): Dayjs {
    const [format, timeZone] = options.length === 2 ? options : [undefined, ...options];
    return typeof input === 'string'
      ? ZonedMoment.whenShown(factory.utc(input, format).valueOf(), offsetsOf(timeZone))
      : factory(input).safeTz(timeZone);
  }
  Object.assign(factory, { safeTz });
};

dayjs.extend(customParseFormat);
dayjs.extend(safeTimeZones);

/** The date library, with time zones that always work. */
export { dayjs };
