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
  [
    '{"isCalendarMail":true,"startTime":"2031-03-04"}',
    {
      startTimestamp: new Date(2031, 2, 4).getTime(),
      endTimestamp: new Date(2031, 2, 4).getTime(),
      allDay: true,
    },
  ],
  [undefined, {}],
])('reads the event in %s', (extraction, expected) => {
  expect(readExtractedEvent(extraction)).toEqual(expected);
});
