import { LRUCache } from 'lru-cache';

/** Returns how many minutes a zone is east of UTC at an instant. */
export type OffsetAt = (instantMs: number) => number;

const dayMs = 24 * 60 * 60_000;
const maxInstantMs = 8.64e15;
const maxCachedDays = 4000;

// Both outcomes take long to find out; events from outside may name any number of zones.
const zones = new LRUCache<string, OffsetAt | 'unknown'>({ max: 200 });

/** The offsets of a zone of the zone database, or nothing when the runtime does not know it. */
export function offsetsOfNamedZone(timeZone: string): OffsetAt | undefined {
  const zone = zones.get(timeZone) ?? findZone(timeZone);
  zones.set(timeZone, zone);
  return zone === 'unknown' ? undefined : zone;
}

function findZone(timeZone: string): OffsetAt | 'unknown' {
  try {
    const format = new Intl.DateTimeFormat('en', { timeZone, timeZoneName: 'longOffset' });
    return cacheByDay((instantMs) => readOffset(format.format(instantMs)));
  } catch (error) {
    if (error instanceof RangeError) return 'unknown';
    throw error;
  }
}

/** Formatting is slow, and on most days the offset doesn't change. */
function cacheByDay(offsetAt: OffsetAt): OffsetAt {
  const offsets = new Map<number, number>();
  function atStartOf(day: number): number {
    if (offsets.size > maxCachedDays) offsets.clear();
    const offset = offsets.get(day) ?? offsetAt(Math.min(day * dayMs, maxInstantMs));
    offsets.set(day, offset);
    return offset;
  }
  return (instantMs) => {
    const day = Math.floor(instantMs / dayMs);
    const offset = atStartOf(day);
    return offset === atStartOf(day + 1) ? offset : offsetAt(instantMs);
  };
}

/** Reads the end of "1/5/2025, GMT-03:30"; UTC itself is written without a number. */
function readOffset(text: string): number {
  const [, sign, hours, minutes] = /GMT(?:([+-])(\d\d):(\d\d))?/.exec(text) ?? [];
  if (!sign) return 0;
  return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes));
}
