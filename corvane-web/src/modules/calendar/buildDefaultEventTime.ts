import { advanceTimeToHalfOrFull, DefaultMeetingIntervalMS } from 'corvane-core-sdk';
import {
  type CorvaneDateTime,
  convertCorvaneDateTimeToTimestamp,
  convertZonedTimeToCorvaneDateTime,
  dayjs,
  guessCurrentTimeZone,
  type SafeTimeZoneInfo,
} from 'corvane-utils';

/** The time of a new event: from the next half or full hour after a time on the clock of a zone. */
export function buildDefaultEventTime({
  eventStartBaseTime: dateTime,
  defaultMeetingIntervalMS = DefaultMeetingIntervalMS,
  timeZone = guessCurrentTimeZone(),
}: {
  eventStartBaseTime: CorvaneDateTime;
  defaultMeetingIntervalMS?: number;
  /** The device's unless given. */
  timeZone?: SafeTimeZoneInfo;
}): { startTimestamp: number; endTimestamp: number } {
  const base = convertCorvaneDateTimeToTimestamp({ ...timeZone, dateTime });
  const startTimestamp = advanceTimeToHalfOrFull(base, dayjs.safeTz(base, timeZone).utcOffset());
  return { startTimestamp, endTimestamp: startTimestamp + defaultMeetingIntervalMS };
}

/** On the day that a calendar shows, at the time that an event of today would get. */
export function getDefaultEventTimeOn(day: Date, timeZone: SafeTimeZoneInfo) {
  const now = convertZonedTimeToCorvaneDateTime(dayjs.safeTz(undefined, timeZone));
  const { y, m, d } = convertZonedTimeToCorvaneDateTime(dayjs.safeTz(day, timeZone));
  const eventStartBaseTime = { ...now, y, m, d };
  return { ...buildDefaultEventTime({ eventStartBaseTime, timeZone }), isAllDay: false };
}

export function getDefaultEventTimeFromNow() {
  const eventStartBaseTime = convertZonedTimeToCorvaneDateTime(dayjs());
  return { ...buildDefaultEventTime({ eventStartBaseTime }), isAllDay: false };
}
