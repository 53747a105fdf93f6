import dayjs, { type Dayjs, type ManipulateType, type OpUnitType, type UnitType } from 'dayjs';
import utc from 'dayjs/plugin/utc.js';
import type { OffsetAt } from './offsetAt.ts';

dayjs.extend(utc);

const minuteMs = 60_000;
const dayMs = 24 * 60 * minuteMs;
const maxInstantMs = 8.64e15;
const clockUnit = /^(?:h|m|s|ms|hours?|minutes?|seconds?|milliseconds?)$/;

// The library exposes its class only through its instances.
const Moment = dayjs.prototype.constructor as new (inside: {
  date: number;
  utc: true;
  locale: string;
  args: [];
}) => Dayjs;

/**
 * A moment of the date library in a time zone.
 *
 * The library's own plug-in reckons such moments by the device's clock: around a change of that
 * clock they come out an hour wrong, and each costs a tenth of a millisecond. This one holds the
 * time that the zone's clocks show as if it were UTC, which the device has no part in.
 */
export class ZonedMoment extends Moment {
  readonly #shownMs: number;
  readonly #offset: number;
  readonly #offsetAt: OffsetAt;

  private constructor(shownMs: number, offset: number, offsetAt: OffsetAt, locale: string) {
    super({ date: shownMs, utc: true, locale, args: [] });
    this.#shownMs = shownMs;
    this.#offset = offset;
    this.#offsetAt = offsetAt;
  }

  /** The moment of an instant. */
  static atInstant(instantMs: number, offsetAt: OffsetAt, locale = dayjs.locale()): ZonedMoment {
    const offset = isInstant(instantMs) ? offsetAt(instantMs) : Number.NaN;
    return new ZonedMoment(instantMs + offset * minuteMs, offset, offsetAt, locale);
  }

  /** The moment of `instantWhenShown`. */
  static whenShown(
    shownMs: number,
    offsetAt: OffsetAt,
    locale = dayjs.locale(),
    takesLast = false,
  ): ZonedMoment {
    return ZonedMoment.atInstant(instantWhenShown(shownMs, offsetAt, takesLast), offsetAt, locale);
  }

  override clone(): ZonedMoment {
    return new ZonedMoment(this.#shownMs, this.#offset, this.#offsetAt, this.locale());
  }

  override valueOf(): number {
    return this.#shownMs - this.#offset * minuteMs;
  }

  override isUTC(): boolean {
    return false;
  }

  override utcOffset(): number;
  override utcOffset(offset: number | string, keepLocalTime?: boolean): Dayjs;
  override utcOffset(offset?: number | string, keepLocalTime = false): number | Dayjs {
    if (offset === undefined) return this.#offset;
    const minutes = dayjs.utc().utcOffset(offset).utcOffset();
    return keepLocalTime
      ? ZonedMoment.whenShown(this.#shownMs, () => minutes, this.locale())
      : ZonedMoment.atInstant(this.valueOf(), () => minutes, this.locale());
  }

  override format(template = 'YYYY-MM-DDTHH:mm:ssZ'): string {
    return super.format(template);
  }

  override add(value: number, unit?: ManipulateType): Dayjs {
    return this.#move(unit, (shown) => shown.add(value, unit));
  }

  override set(unit: UnitType, value: number): Dayjs {
    return ZonedMoment.whenShown(
      this.#shown().set(unit, value).valueOf(),
      this.#offsetAt,
      this.locale(),
    );
  }

  override startOf(unit: OpUnitType): Dayjs {
    return this.#move(unit, (shown) => shown.startOf(unit));
  }

  override endOf(unit: OpUnitType): Dayjs {
    return this.#move(unit, (shown) => shown.endOf(unit), true);
  }

  /** The time that the zone's clocks show, as a moment in UTC. */
  #shown(): Dayjs {
    return dayjs.utc(this.#shownMs).locale(this.locale());
  }

  /** Moves by the calendar, whose days may be longer or shorter, or by the length of the way. */
  #move(unit: string | undefined, change: (shown: Dayjs) => Dayjs, takesLast = false) {
    const movedMs = change(this.#shown()).valueOf();
    return unit === undefined || clockUnit.test(unit)
      ? ZonedMoment.atInstant(
          this.valueOf() + movedMs - this.#shownMs,
          this.#offsetAt,
          this.locale(),
        )
      : ZonedMoment.whenShown(movedMs, this.#offsetAt, this.locale(), takesLast);
  }
}

/**
 * The instant at which the zone's clocks show a time, which is given as if it were UTC. A time that
 * they skip maps to the one after the gap. Of a time that they show twice, the caller picks one.
 */
export function instantWhenShown(shownMs: number, offsetAt: OffsetAt, takesLast = false): number {
  if (!isInstant(shownMs)) return Number.NaN;
  const before = offsetAt(shownMs - dayMs);
  const after = offsetAt(shownMs + dayMs);
  const fits = (offset: number) => offsetAt(shownMs - offset * minuteMs) === offset;
  const [first, second] = takesLast ? [after, before] : [before, after];
  const offset = fits(first) ? first : fits(second) ? second : before;
  return shownMs - offset * minuteMs;
}

function isInstant(milliseconds: number): boolean {
  return Math.abs(milliseconds) <= maxInstantMs;
}
