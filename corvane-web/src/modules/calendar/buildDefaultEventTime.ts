import { advanceTimeToHalfOrFull, DefaultMeetingIntervalMS } from 'corvane-core-sdk';
import { type CorvaneDateTime, convertZonedTimeToCorvaneDateTime, dayjs } from 'corvane-utils';

/** The time of a new event: from the next half or full hour of the local clock. */
export function buildDefaultEventTime({
  eventStartBaseTime: { y, m, d, hr, min, sec },
  defaultMeetingIntervalMS = DefaultMeetingIntervalMS,
}: {
  eventStartBaseTime: CorvaneDateTime;
  defaultMeetingIntervalMS?: number;
}): { startTimestamp: number; endTimestamp: number } {
  const startTimestamp = advanceTimeToHalfOrFull(new Date(y, m - 1, d, hr, min, sec).getTime());
  return { startTimestamp, endTimestamp: startTimestamp + defaultMeetingIntervalMS };
}

export function getDefaultEventTimeFromNow() {
  const eventStartBaseTime = convertZonedTimeToCorvaneDateTime(dayjs());
  return { ...buildDefaultEventTime({ eventStartBaseTime }), isAllDay: false };
}
