/** The length of a new event. */
export const DefaultMeetingIntervalMS = 30 * 60_000;

/** Rounds up to the next half or full hour of the device's clock. */
export function advanceTimeToHalfOrFull(timestamp: number): number {
  const time = new Date(timestamp);
  const secondsPast = (time.getMinutes() % 30) * 60 + time.getSeconds();
  if (secondsPast === 0) return timestamp;
  return timestamp - time.getMilliseconds() + (30 * 60 - secondsPast) * 1000;
}
