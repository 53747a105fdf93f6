import { LRUCache } from 'lru-cache';

/** Answers how many minutes a zone is east of UTC at an instant. */
export type OffsetAt = (instantMs: number) => number;

// Formatters are slow to make; events from outside may name any number of zones.
const knownZones = new LRUCache<string, OffsetAt>({ max: 200 });

/** The offsets of a zone of the zone database, or nothing when the runtime does not know it. */
export function offsetsOfNamedZone(timeZone: string): OffsetAt | undefined {
  const known = knownZones.get(timeZone);
  if (known) return known;
  try {
    const format = new Intl.DateTimeFormat('en', { timeZone, timeZoneName: 'longOffset' });
    const offsetAt: OffsetAt = (instantMs) => readOffset(format.format(instantMs));
    knownZones.set(timeZone, offsetAt);
    return offsetAt;
  } catch (error) {
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}

/** Reads the end of "1/5/2025, GMT-03:30"; UTC itself is written without a number. */
function readOffset(text: string): number {
  const [, sign, hours, minutes] = /GMT(?:([+-])(\d\d):(\d\d))?/.exec(text) ?? [];
  if (!sign) return 0;
  return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes));
}
