import { expect, it } from 'vitest';
import { calculateDateRange } from './calculateDateRange.ts';

const berlin = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
// The clocks were set forward at two in the morning of this day.
const now = Date.parse('2026-03-29T12:00:00+02:00');

it.each([
  ['1D', '2026-03-29T00:00:00+01:00', '2026-03-29T23:59:59.999+02:00'],
  ['7D', '2026-03-23T00:00:00+01:00', '2026-03-29T23:59:59.999+02:00'],
  [
    { start: { y: 2026, m: 1, d: 5 }, end: { y: 2026, m: 7, d: 1 } },
    '2026-01-05T00:00:00+01:00',
    '2026-07-01T23:59:59.999+02:00',
  ],
])('%j is from %s to %s', (range, start, end) => {
  expect(calculateDateRange(range, berlin, now)).toEqual({
    start: Date.parse(start),
    end: Date.parse(end),
  });
});

it('knows no other number of days', () => {
  expect(calculateDateRange('2D', berlin, now)).toBeUndefined();
});
