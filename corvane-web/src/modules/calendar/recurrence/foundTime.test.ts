import type { RecurrenceRule } from 'corvane-core-sdk';
import { dayjs } from 'corvane-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { findNextStart, getComingTime, moveToFoundTime } from './foundTime.ts';
import { toWeekdayList } from './weekdays.ts';

const zone = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
const options = { weekStart: 1, timeZoneId: zone.timeZone, utcOffsetMinutes: 60 };
const at = (time: string) => dayjs.safeTz(time, zone).valueOf();
const show = (time: number | undefined) =>
  time && dayjs.safeTz(time, zone).format('YY-MM-DD HH:mm');
const oneHour = (start: string, recurrenceRule?: RecurrenceRule) => ({
  ...{ startTimestamp: at(start), endTimestamp: at(start) + 3_600_000 },
  ...{ isAllDay: false, recurrenceRule },
});
const weekly = (weekdays: number[], parts?: Partial<RecurrenceRule>): RecurrenceRule => ({
  ...{ freq: 'WEEKLY', interval: 1, weekStart: 1, byWeekdayList: toWeekdayList(weekdays) },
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
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime(at('2026-07-08 12:00'));
  const series = oneHour(start, weekly(weekdays));
  const shown = getComingTime(series, options);
  expect(show(shown.startTimestamp)).toBe(show(at(`${coming} 10:00`)));
  const result = moveToFoundTime(series, shown, oneHour(found), options);
  expect(show(result.startTimestamp)).toBe(expected);
  expect(result).toEqual(oneHour(`20${expected}`, weekly(moved)));
});

it.each([
  [weekly([1], { count: 3 }), '2026-01-19 10:00', '26-01-19 10:00'],
  [weekly([1], { count: 3 }), '2026-01-19 10:01', undefined],
  [weekly([1], { until: at('2026-01-19 00:00') }), '2026-01-13 00:00', '26-01-19 10:00'],
  [
    { ...weekly([]), freq: 'MONTHLY', byWeekdayList: [{ weekday: 1, nth: -1 }] },
    '2026-02-01',
    '26-02-23 10:00',
  ],
  [undefined, '2026-01-05 10:01', undefined],
] as const)('finds the next start of %j from %s on', (rule, from, expected) => {
  expect(show(findNextStart(oneHour('2026-01-05 10:00', rule), at(from), options))).toBe(expected);
});
