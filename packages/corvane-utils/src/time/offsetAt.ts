import { LRUCache } from 'lru-cache';

/** Returns how many minutes a zone is east of UTC at an instant. */
export type OffsetAt = (instantMs: number) => number;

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
    return (instantMs) => readOffset(format.format(instantMs));
  } catch (error) {
    if (error instanceof RangeError) return 'unknown';
    throw error;
  }
}

/** Reads the end of "1/5/2025, GMT-03:30"; UTC itself is written without a number. */
function readOffset(text: string): number {
  const [, sign, hours, minutes] = /GMT(?:([+-])(\d\d):(\d\d))?/.exec(text) ?? [];
  if (!sign) return 0;
  return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes));
}
