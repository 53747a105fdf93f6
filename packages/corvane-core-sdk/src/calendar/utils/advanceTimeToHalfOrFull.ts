/** The length of a new event. */
export const DefaultMeetingIntervalMS = 30 * 60_000;

/** Rounds up to the next half or full hour of a clock: the device's, unless its offset is given. */
export function advanceTimeToHalfOrFull(
  timestamp: number,
  utcOffsetMinutes = -new Date(timestamp).getTimezoneOffset(),
): number {
  const time = new Date(timestamp + utcOffsetMinutes * 60_000);
  const secondsPast = (time.getUTCMinutes() % 30) * 60 + time.getUTCSeconds();
  if (secondsPast === 0) return timestamp;
  return timestamp - time.getUTCMilliseconds() + (30 * 60 - secondsPast) * 1000;
}
