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

/** On the day that a calendar shows, at the time that an event of today would get. */
export function getDefaultEventTimeOn(day: Date) {
  const now = new Date();
  const [y, m, d] = [day.getFullYear(), day.getMonth() + 1, day.getDate()];
  const eventStartBaseTime = {
    y,
    m,
    d,
    hr: now.getHours(),
    min: now.getMinutes(),
    sec: now.getSeconds(),
  };
  return { ...buildDefaultEventTime({ eventStartBaseTime }), isAllDay: false };
}

export function getDefaultEventTimeFromNow() {
  const eventStartBaseTime = convertZonedTimeToCorvaneDateTime(dayjs());
  return { ...buildDefaultEventTime({ eventStartBaseTime }), isAllDay: false };
}
