/*
 * Checks the conversions between instants and wall-clock fields in both directions, and the
 * comparison of two zones by their ids.
 */
import { expect, it } from 'vitest';
import {
  convertCorvaneDateTimeToTimestamp,
  convertTimeStampToCorvaneDateTime,
} from './corvaneDateTime.ts';
import { compareTimeZones } from './timeZones.ts';

it.each([
  ['PST', 0, { y: 2025, m: 6, d: 30, hr: 19, min: 30, sec: 5 }],
  ['Asia/Kolkata', 0, { y: 2025, m: 7, d: 1, hr: 8, min: 0, sec: 5 }],
  ['Nowhere/Known', -180, { y: 2025, m: 6, d: 30, hr: 23, min: 30, sec: 5 }],
])(
  'converts between an instant and the wall clock of %s',
  (timeZone, utcOffsetMinutes, dateTime) => {
    // `Date.UTC` counts months from 0, so this is 1 July; in the first zone, at -07:00, it is
    // still 30 June.
    const timeStamp = Date.UTC(2025, 6, 1, 2, 30, 5);
    const zone = { timeZone, utcOffsetMinutes };
    expect(convertTimeStampToCorvaneDateTime({ ...zone, timeStamp })).toEqual(dateTime);
    expect(convertCorvaneDateTimeToTimestamp({ ...zone, dateTime })).toBe(timeStamp);
  },
);

// Denver and Phoenix agree in winter and differ in summer, so one sample date could not tell them
// apart.
it.each([
  ['PST', 'America/Los_Angeles', true],
  ['America/Denver', 'America/Phoenix', false],
  ['Unknown', 'Unknown', true],
  ['Unknown', 'Other', false],
])('compares %s with %s over the whole year', (first, second, expected) => {
  expect(compareTimeZones(first, second)).toBe(expected);
});
