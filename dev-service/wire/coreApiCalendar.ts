/*
 * Turns a calendar whose event has a start, an end and a time zone into one with a start and a
 * duration in seconds. A calendar without that shape comes back unchanged.
 */
import { dayjs } from 'corvane-utils';
import { z } from 'zod';

const n = z.number();
const dateTime = z.object({ y: n, m: n, d: n, hr: n, min: n, sec: n });
/**
 * Loose objects keep the fields not named here, so the result still carries them.
 */
const timedCalendar = z.looseObject({
  event: z.looseObject({
    time: z.looseObject({
      start: dateTime,
      end: dateTime,
      timeZone: z.looseObject({ id: z.string() }),
    }),
  }),
});

/** The core API describes an event's time by its start and duration. */
export function toCoreCalendar(calendar: object): object {
  const { data } = timedCalendar.safeParse(calendar);
  if (!data) return calendar;
  const { start, end, ...time } = data.event.time;
  const tzId = time.timeZone.id;
  // Date.UTC counts months from zero. The slice drops milliseconds and "Z", leaving a bare wall
  // clock such as 2024-03-05T09:00:00 to pair with the zone.
  const seconds = ({ y, m, d, hr, min, sec }: typeof start) => {
    const wallClock = new Date(Date.UTC(y, m - 1, d, hr, min, sec)).toISOString().slice(0, 19);
    return dayjs.safeTz(wallClock, { timeZone: tzId, utcOffsetMinutes: 0 }).unix();
  };
  const { y: year, m: month, d: day, hr: hour, min: minute, sec: second } = start;
  const dtStart = { year, month, day, hour, minute, second, tzId };
  const duration = { second: seconds(end) - seconds(start), sign: true };
  return { ...data, event: { ...data.event, time, dtStart, duration } };
}
