/*
 * Checks the rules for changing an event's start or end, and the reading of times that a user
 * types. Each row of the table is written in Berlin wall time, turned into timestamps for the
 * helper, and turned back into text for the comparison.
 */
import { dayjs } from 'corvane-utils';
import { expect, it } from 'vitest';
import { parseTimeOfDay } from '#web/components/dateTime/timeOfDay.ts';
import { getEventTimeHelper } from './eventTimeRules.ts';

const zone = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
const at = (time: string) => dayjs.safeTz(`2024-${time}`, zone).valueOf();
const show = (time: number) => dayjs.safeTz(time, zone).format('MM-DD HH:mm');

// Berlin's 31 March has 23 hours, its 27 October 25.
it.each([
  [false, '06-03 23:00', '06-04 00:00', 'Start', '06-03 23:30', '06-03 23:30 06-04 00:30'],
  [false, '06-03 10:00', '06-03 11:00', 'Start', '03-31 01:30', '03-31 01:30 03-31 03:30'],
  [false, '06-03 10:00', '06-03 11:00', 'End', '06-03 09:00', '06-03 09:00 06-03 09:00'],
  [false, '06-03 22:00', '06-03 22:30', 'End', '06-03 06:00', '06-03 22:00 06-04 06:00'],
  [false, '06-03 20:00', '06-03 21:00', 'End', '06-03 08:00', '06-03 08:00 06-03 08:00'],
  [false, '06-03 22:00', '06-04 06:00', 'End', '06-04 23:00', '06-03 22:00 06-03 23:00'],
  [false, '06-03 22:00', '06-04 09:00', 'End', '06-04 23:00', '06-03 22:00 06-03 23:00'],
  [false, '06-03 22:00', '06-05 06:00', 'End', '06-05 05:00', '06-03 22:00 06-05 05:00'],
  [true, '06-03 00:00', '06-03 23:59', 'Start', '03-31 12:00', '03-31 00:00 03-31 23:59'],
  [true, '10-27 23:00', '10-27 23:30', 'Start', '11-04 12:00', '11-04 23:00 11-04 23:30'],
  [true, '03-29 10:00', '03-29 23:30', 'End', '03-31 12:00', '03-29 10:00 03-31 23:30'],
] as const)(
  'all-day %s, %s to %s: sets the %s to %s',
  (isAllDay, start, end, side, value, expected) => {
    const time = { startTimestamp: at(start), endTimestamp: at(end), isAllDay };
    // With 22:00 to 22:30 and the end set to 06:00, the day before lies ahead of the start, so the
    // next day is taken: 06-04 06:00, 8 hours long. 08:00 is later than 06:00 and gets no such
    // try, so it stays on its date and pulls the start along.
    const changed = getEventTimeHelper(time, zone)[`change${side}Time`](at(value));
    expect(`${show(changed.startTimestamp)} ${show(changed.endTimestamp)}`).toBe(expected);
  },
);

it('reads typed times', () => {
  // Full-width digits and colon count like plain ones, while minutes need two digits: '9:7' is
  // refused.
  const times = {
    '9': '09:00',
    '930': '09:30',
    '14': '14:00',
    '23.07': '23:07',
    '16h': '16:00',
    '9h30': '09:30',
    '９：３０': '09:30',
    '4pm': '16:00',
    '4:30 PM': '16:30',
    '12 am': '00:00',
    '12pm': '12:00',
    '24:00': undefined,
    '9:7': undefined,
    '9 x': undefined,
  };
  const read = Object.keys(times).map((text) => [text, parseTimeOfDay(text)]);
  expect(Object.fromEntries(read)).toEqual(times);
});
