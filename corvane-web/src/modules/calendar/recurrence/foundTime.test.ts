/*
 * Tests how a series moves to a newly found time and which occurrences a changed series would
 * lose. The clock stands at noon on Wednesday 8 July 2026 in Berlin, so some series have begun and
 * others haven't. Times enter and leave as local text, which keeps the change between winter and
 * summer time out of the tables.
 */
import type { RecurrenceRule } from 'corvane-core-sdk';
import { dayjs } from 'corvane-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { getComingTime, moveToFoundTime } from './foundTime.ts';
import { findSeriesLoss } from './seriesLoss.ts';
import { toWeekdayList } from './weekdays.ts';

const zone = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
const options = { weekStart: 1, timeZoneId: zone.timeZone, utcOffsetMinutes: 60 };
const at = (time: string) => dayjs.safeTz(time, zone).valueOf();
/**
 * Lets undefined through, for a series without an end.
 */
const show = (time: number | undefined) =>
  time && dayjs.safeTz(time, zone).format('YY-MM-DD HH:mm');
const oneHour = (start: string, recurrenceRule?: RecurrenceRule) => ({
  startTimestamp: at(start),
  endTimestamp: at(start) + 3_600_000,
  isAllDay: false,
  recurrenceRule,
});
/**
 * `parts` comes last, so a case can add an end or a count.
 */
const weekly = (weekdays: number[], parts?: Partial<RecurrenceRule>): RecurrenceRule => ({
  freq: 'WEEKLY',
  interval: 1,
  weekStart: 1,
  byWeekdayList: toWeekdayList(weekdays),
  ...parts,
});

// 5 January 2026 and 6 July 2026 are Mondays, the latter in summer time.
it.each([
  [
    'a new series',
    '2026-07-13 10:00',
    [1],
    '2026-07-13',
    '2026-07-15 14:00',
    '26-07-15 14:00',
    [3],
  ],
  [
    'a new series',
    '2026-07-13 10:00',
    [1, 3],
    '2026-07-13',
    '2026-07-16 14:00',
    '26-07-20 14:00',
    [1, 3],
  ],
  [
    'one that has begun',
    '2026-01-05 10:00',
    [1],
    '2026-07-13',
    '2026-07-13 14:00',
    '26-01-05 14:00',
    [1],
  ],
  [
    'one that has begun',
    '2026-01-05 10:00',
    [1],
    '2026-07-13',
    '2026-07-22 14:00',
    '26-01-07 14:00',
    [3],
  ],
  [
    'one that has begun',
    '2026-01-07 10:00',
    [3],
    '2026-07-08',
    '2026-07-13 14:00',
    '26-01-05 14:00',
    [1],
  ],
  [
    'one that has begun',
    '2026-01-05 10:00',
    [1, 2, 3],
    '2026-07-08',
    '2026-07-14 14:00',
    '26-01-05 14:00',
    [1, 2, 3],
  ],
])('moves %s from %s on weekdays %j', (_name, start, weekdays, coming, found, expected, moved) => {
  // Registered before the clock is set, so the real time returns even if an expectation fails.
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime(at('2026-07-08 12:00'));
  const series = oneHour(start, weekly(weekdays));
  const shown = getComingTime(series, options);
  // An occurrence earlier on the same day still counts as coming: two rows expect the one at 10:00
  // on 8 July, though it is noon.
  expect(show(shown.startTimestamp)).toBe(show(at(`${coming} 10:00`)));
  // A series that has begun keeps its first week. Mondays from 5 January, moved to Wednesday 22
  // July at 14:00, now start on 7 January at 14:00. With several weekdays the days stay: for
  // Mondays and Wednesdays, a time found on Thursday 16 July gives a start on Monday 20 July.
  const result = moveToFoundTime(series, shown, oneHour(found), options);
  expect(show(result.startTimestamp)).toBe(expected);
  expect(result).toEqual(oneHour(`20${expected}`, weekly(moved)));
});

it.each([
  ['2026-07-13 10:00', 1, '07-27', '2026-07-17 09:00', '07-31'],
  ['2026-01-05 10:00', 1, '10-19', '2026-07-19 09:00', '10-25'],
  ['2026-01-07 10:00', 3, '10-21', '2026-07-13 09:00', '10-21'],
])(
  'a weekly series from %s on weekday %i until %s that moves to %s ends by %s',
  (start, weekday, until, found, expected) => {
    onTestFinished(() => void vi.useRealTimers());
    vi.setSystemTime(at('2026-07-08 12:00'));
    const series = oneHour(start, weekly([weekday], { until: at(`2026-${until} 10:00`) }));
    const shown = getComingTime(series, options);
    // From Monday 13 to Friday 17 July the series shifts by four days, and so does its end, from
    // 27 to 31 July, which keeps three occurrences. In the last row the weekday moves from
    // Wednesday back to Monday, and the end stays.
    const { recurrenceRule } = moveToFoundTime(series, shown, oneHour(found), options);
    expect(show(recurrenceRule?.until)).toBe(`26-${expected} 10:00`);
  },
);

// On 8 July 2026, a series that began on 5 January has taken place 27 times.
const untilMonday = (day: string) => weekly([1], { until: at(`2026-${day} 00:00`) });
/**
 * The last Monday of a month, so the series has far fewer dates than the weekly one it replaces.
 */
const lastMonday: RecurrenceRule = {
  freq: 'MONTHLY',
  interval: 1,
  weekStart: 1,
  byWeekdayList: [{ weekday: 1, nth: -1 }],
};
// Ten occurrences end on 9 March, so later ones are lost, whereas 28 reach 13 July, the next one
// to come. Likewise an end on 12 July leaves 6 July as the last and counts as a loss, but an end
// on 13 July doesn't. Starting one week later, on 12 January, is accepted too.
it.each([
  ['01-05 14:00', weekly([1]), undefined],
  ['01-07 10:00', weekly([3]), undefined],
  ['01-05 10:00', undefined, 'others than 01-05'],
  ['01-05 10:00', weekly([1], { count: 10 }), 'later than 03-09'],
  ['01-05 10:00', weekly([1], { count: 28 }), undefined],
  ['01-05 10:00', untilMonday('07-12'), 'later than 07-06'],
  ['01-05 10:00', untilMonday('07-13'), undefined],
  ['01-12 10:00', weekly([1]), undefined],
  ['07-13 10:00', weekly([1]), 'earlier than 07-13'],
  ['07-27 10:00', lastMonday, 'earlier than 07-27'],
  ['01-26 10:00', { ...lastMonday, until: at('2026-07-26 00:00') }, 'later than 06-29'],
])('a weekly series that is changed to %s and %j loses %s', (start, rule, expected) => {
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime(at('2026-07-08 12:00'));
  const before = oneHour('2026-01-05 10:00', weekly([1]));
  const loss = findSeriesLoss(before, oneHour(`2026-${start}`, rule), zone);
  // The slice cuts month and day out of the text: "26-03-09 10:00" gives "03-09".
  expect(loss && `${loss.kind} than ${show(loss.date).slice(3, 8)}`).toBe(expected);
});
