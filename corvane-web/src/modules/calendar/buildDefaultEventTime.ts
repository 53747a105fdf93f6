import { type CorvaneDateTime, convertZonedTimeToCorvaneDateTime, dayjs } from 'corvane-utils';

const halfHourMs = 30 * 60_000;

/** The time of a new event: from the next half or full hour of the local clock. */
export function buildDefaultEventTime({
  eventStartBaseTime: { y, m, d, hr, min, sec },
  defaultMeetingIntervalMS = halfHourMs,
}: {
  eventStartBaseTime: CorvaneDateTime;
  defaultMeetingIntervalMS?: number;
}): { startTimestamp: number; endTimestamp: number } {
  const startMinute = Math.ceil((min + sec / 60) / 30) * 30;
  const startTimestamp = new Date(y, m - 1, d, hr, startMinute).getTime();
  return { startTimestamp, endTimestamp: startTimestamp + defaultMeetingIntervalMS };
}

export function getDefaultEventTimeFromNow() {
  const eventStartBaseTime = convertZonedTimeToCorvaneDateTime(dayjs());
  return { ...buildDefaultEventTime({ eventStartBaseTime }), isAllDay: false };
}
