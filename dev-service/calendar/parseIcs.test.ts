/*
 * Checks the iCalendar reader together with the expansion of series, from raw lines to the starts
 * a calendar would show. A helper wraps the lines in a calendar, parses them and lists the
 * instances between 2000 and 2030. The table compares wall-clock starts, and the tests after it
 * cover real instants, skipped events and incomplete files.
 */
import { expect, it } from 'vitest';
import { findOccurrence, listInstances, toRecurrenceId } from './occurrences.ts';
import { parseIcs } from './parseIcs.ts';
import { spanOf, toWallMs } from './wallClock.ts';

/**
 * The UID stays at index 1, where a later test replaces it.
 */
const event = (...lines: string[]) => ['BEGIN:VEVENT', 'UID:a', ...lines, 'END:VEVENT'];

/**
 * The name isn't in the zone database, so the offsets must come from these definitions.
 */
const melbourne = [
  ...['BEGIN:VTIMEZONE', 'TZID:Canberra, Melbourne, Sydney'],
  ...['BEGIN:STANDARD', 'DTSTART:20080406T030000', 'RRULE:FREQ=YEARLY;BYDAY=1SU;BYMONTH=4'],
  ...['TZOFFSETFROM:+1100', 'TZOFFSETTO:+1000', 'END:STANDARD'],
  ...['BEGIN:DAYLIGHT', 'DTSTART:20081005T020000', 'RRULE:FREQ=YEARLY;BYDAY=1SU;BYMONTH=10'],
  ...['TZOFFSETFROM:+1000', 'TZOFFSETTO:+1100', 'END:DAYLIGHT', 'END:VTIMEZONE'],
];
/**
 * As the only zone of its file, this one also decides how UTC times in all-day events are counted
 * as days.
 */
const london = [
  ...['BEGIN:VTIMEZONE', 'TZID:GMT Standard Time'],
  ...['BEGIN:STANDARD', 'DTSTART:16010101T020000', 'RRULE:FREQ=YEARLY;BYDAY=-1SU;BYMONTH=10'],
  ...['TZOFFSETFROM:+0100', 'TZOFFSETTO:+0000', 'END:STANDARD'],
  ...['BEGIN:DAYLIGHT', 'DTSTART:16010101T010000', 'RRULE:FREQ=YEARLY;BYDAY=-1SU;BYMONTH=3'],
  ...['TZOFFSETFROM:+0000', 'TZOFFSETTO:+0100', 'END:DAYLIGHT', 'END:VTIMEZONE'],
];

/**
 * Each line ends in CRLF, as the format demands. The owner and the organizer are the same person.
 */
function parse(lines: string[]) {
  const text = ['BEGIN:VCALENDAR', ...lines, 'END:VCALENDAR', ''].join('\r\n');
  const owner = 'ann@x.example';
  const parsed = parseIcs(text, { owner, id: '1' }, { email: owner, displayName: 'Ann' });
  const instances = parsed.events.flatMap((each) =>
    listInstances(each, { start: Date.UTC(2000), end: Date.UTC(2030) }),
  );
  return { ...parsed, instances };
}

// Each row holds a name, the lines and the expected starts. In the Berlin row, UNTIL is 16:14:59
// local time on 4 February, one second before that day's start, so 28 January is the last. In the
// all-day row, 23:00 UTC on 29 April is midnight on 30 April in London, which keeps that day. In
// the row with COUNT=3, 14 March 2003 is a Friday off the rule; it uses up one of the three,
// leaving 10 April and 8 May.
it.each<[string, string[], string[]]>([
  [
    'a date that is not marked as one, ends on its own day and has an empty rule',
    event('DTSTART:20191225', 'DTEND:20191225', 'RRULE:'),
    ['20191225T000000'],
  ],
  [
    'an end by the time of day',
    event(
      ...['DTSTART;TZID=Europe/Berlin:20200121T161500', 'DURATION:PT1H'],
      'RRULE:FREQ=WEEKLY;UNTIL=20200204T151459Z',
    ),
    ['20200121T161500', '20200128T161500'],
  ],
  [
    'a moved all-day occurrence, named by its midnight, and an end in another time zone',
    [
      ...london,
      ...event(
        'DTSTART;VALUE=DATE:20200402',
        'RRULE:FREQ=WEEKLY;INTERVAL=2;UNTIL=20200429T230000Z',
      ),
      ...event(
        'RECURRENCE-ID;TZID=GMT Standard Time:20200416T000000',
        'DTSTART;VALUE=DATE:20200417',
      ),
    ],
    ['20200402T000000', '20200417T000000', '20200430T000000'],
  ],
  [
    'a first occurrence that the rule does not yield, which counts',
    event('DTSTART:20030314T030000Z', 'RRULE:FREQ=MONTHLY;COUNT=3;BYDAY=2TH'),
    ['20030314T030000', '20030410T030000', '20030508T030000'],
  ],
  [
    'extra dates',
    event(
      ...['DTSTART;VALUE=DATE:20240701', 'RRULE:FREQ=WEEKLY;UNTIL=20240801;INTERVAL=2'],
      ...['EXDATE;VALUE=DATE:20240715', 'RDATE;VALUE=DATE:20240717'],
    ),
    ['20240701T000000', '20240717T000000', '20240729T000000'],
  ],
  [
    'extra dates without a rule, one of them a period',
    event('DTSTART:20240701T080000Z', 'RDATE;VALUE=PERIOD:20240703T090000Z/PT1H'),
    ['20240701T080000', '20240703T090000'],
  ],
  [
    'the latest of several versions',
    [
      ...event('DTSTART:20230720T130000Z', 'SEQUENCE:2'),
      ...event('DTSTART:20230721T130000Z', 'SEQUENCE:10'),
      ...event('DTSTART:20230722T130000Z'),
    ],
    ['20230721T130000'],
  ],
  [
    'a zone whose name begins with an address',
    event('DTSTART;TZID=/example.org/Olson_2/America/Chicago:20230720T080000'),
    ['20230720T080000'],
  ],
  [
    'occurrences without their series',
    [
      ...event('RECURRENCE-ID:20230720T130000Z', 'DTSTART:20230720T140000Z'),
      ...event('RECURRENCE-ID:20230727T130000Z', 'DTSTART:20230727T130000Z'),
    ],
    ['20230720T140000', '20230727T130000'],
  ],
  [
    'an event with unreadable lines that it can do without',
    event('DTSTART:20240701T080000Z', 'DTEND;VALUE=DATE-TIME:20240701T0900', 'no property'),
    ['20240701T080000'],
  ],
])('reads %s', (_case, lines, starts) => {
  const { events, skipped, instances } = parse(lines);
  // The starts are sorted because instances come out grouped by event and with added dates after
  // regular ones.
  const found = instances.map(({ content }) => toRecurrenceId(toWallMs(content.time.start)));
  expect([found.sort(), skipped]).toEqual([starts, 0]);
  // What the list shows must also be found by its ID, so that an occurrence on display can be
  // opened.
  for (const { event, recurrenceId } of instances) {
    if (recurrenceId) expect(findOccurrence(event, recurrenceId)).toBeDefined();
  }
  // Occurrences split from a missing series need UIDs of their own, or they would overwrite each
  // other when stored.
  expect(new Set(events.map(({ uid }) => uid)).size).toBe(events.length);
});

it('follows the daylight saving of a zone that only the file knows', () => {
  // 09:30 on 10 March is at +11:00, so 22:30 UTC the day before. By 10 April the clocks have gone
  // back to +10:00, which gives 23:30 UTC.
  const start = 'DTSTART;TZID="Canberra, Melbourne, Sydney":20090310T093000';
  const { instances } = parse([...melbourne, ...event(start, 'RRULE:FREQ=MONTHLY;COUNT=2')]);
  const starts = instances.map(({ content }) => new Date(spanOf(content.time).start).toJSON());
  expect(starts).toEqual(['2009-03-09T22:30:00.000Z', '2009-04-09T23:30:00.000Z']);
});

it('skips an event without a readable time, and keeps the others', () => {
  // The start lacks its seconds. A different UID keeps the event from being taken for another
  // version of "a".
  const broken = event('DTSTART:20240701T0800').with(1, 'UID:b');
  const badRule = event('DTSTART:20240701', 'RRULE:FREQ=WEEKLY;BYDAY=XX').with(1, 'UID:c');
  const { events, skipped } = parse([...broken, ...badRule, ...event('DTSTART:20240701')]);
  expect([events.map(({ uid }) => uid), skipped]).toEqual([['a'], 2]);
});

// Dropping the last line leaves the VEVENT open although the helper still closes the calendar.
// Such a file is refused as a whole instead of being counted as skipped.
it('refuses a file whose end is missing', () => {
  expect(() => parse(event('DTSTART:20240701').slice(0, -1))).toThrow('not a complete iCalendar');
});
