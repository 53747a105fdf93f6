import type { Dayjs } from 'dayjs';

export function getElapsedMSOfDay(time: Dayjs): number {
  return time.valueOf() - time.startOf('day').valueOf();
}

/** Moving the start keeps the duration. */
export function resolveEndTimeWhenSetStartTime(times: {
  currentStartTimestamp: number;
  currentEndTimestamp: number;
  newStartTimestamp: number;
}): number {
  return times.newStartTimestamp + times.currentEndTimestamp - times.currentStartTimestamp;
}

/** An end before the start pulls the start along. */
export function resolveStartTimeWhenSetEndTime(times: {
  currentStartTimestamp: number;
  newEndTimestamp: number;
}): number {
  return Math.min(times.currentStartTimestamp, times.newEndTimestamp);
}
