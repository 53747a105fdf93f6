import { expect, it } from 'vitest';
import { tryParsePartialContent } from './calendarExtraction.ts';
import { readExtractedEvent } from './eventFromMail.ts';

it.each([
  [
    '{"isCalendarMail": true, "subject": "The \\"old\\" pier", "loc',
    {
      isCalendarMail: true,
      subject: 'The "old" pier',
    },
  ],
  ['{"isCalendarMail":false,"subject":"still op', { isCalendarMail: false }],
  ['{"isCalendarMail":true,"location":"Quay 4"}', { isCalendarMail: true, location: 'Quay 4' }],
  ['Here is {"isCalendarMail":true', undefined],
  ['{', undefined],
])('reads what has arrived of the event in %s', (received, expected) => {
  expect(tryParsePartialContent(received)).toEqual(expected);
});

it.each([
  ['{"isCalendarMail":false,"subject":"Tea"}', {}],
  ['{"isCalendarMail":true,"subject":"Tea","startTime":"soon"}', { subject: 'Tea' }],
  [undefined, {}],
])('reads the event in %s', (extraction, expected) => {
  const zone = { timeZone: 'UTC', utcOffsetMinutes: 0 };
  expect(readExtractedEvent(extraction, zone)).toEqual(expected);
});

// Whatever the zone of the computer, at least one of these lies far from it.
it.each([
  ['2031-03-04', 'Pacific/Kiritimati', '2031-03-03T10:00Z', '2031-03-03T10:00Z'],
  ['2031-03-04', 'Pacific/Honolulu', '2031-03-04T10:00Z', '2031-03-04T10:00Z'],
  ['2031-03-04 09:00', 'Pacific/Honolulu', '2031-03-04T19:00Z', '2031-03-04T19:30Z'],
  ['2031-03-04T09:00+01:00', 'Pacific/Honolulu', '2031-03-04T08:00Z', '2031-03-04T08:30Z'],
])('reads an event on %s in the zone %s', (startTime, timeZone, start, end) => {
  const extraction = JSON.stringify({ isCalendarMail: true, startTime });
  expect(readExtractedEvent(extraction, { timeZone, utcOffsetMinutes: 0 })).toEqual({
    startTimestamp: Date.parse(start),
    endTimestamp: Date.parse(end),
    allDay: !startTime.includes(':'),
  });
});
