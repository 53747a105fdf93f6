import { expect, it } from 'vitest';
import { applyParticipantEntry } from './participants.ts';
import { convertScheduleItemsToPeriods, getDayTimeConfig } from './periods.ts';

const [none, free, busy, away] = [0, 1, 10, 12];

it.each<[[number, number, string][], number[]]>([
  [[[10, 20, 'busy']], [none, busy, none]],
  [
    [
      [-5, 11, 'tentative'],
      [0, 99, 'free'],
    ],
    [busy, busy, free],
  ],
  [
    [
      [0, 30, 'free'],
      [0, 10, 'oof'],
      [0, 20, 'busy'],
      [20, 30, 'Busy'],
    ],
    [away, busy, none],
  ],
])('fills cells of ten from %j', (items, expected) => {
  const toTime = (ms: number) => ({ time: new Date(ms).toISOString() });
  const schedule = items.map(([from, to, status]) => ({
    startTime: toTime(from),
    endTime: toTime(to),
    status,
  }));
  expect(convertScheduleItemsToPeriods([...schedule, { status: 'busy' }], 0, 10, 3)).toEqual(
    expected,
  );
});

it('shows a whole day when the clocks change', () => {
  const zone = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
  const cells = (day: string) => getDayTimeConfig(Date.parse(`2024-${day}`), zone).intervalCount;
  expect(['03-31', '06-01', '10-27'].map(cells)).toEqual([46, 48, 50]);
});

const ann = { type: 'required', email: 'ann@x.example', displayName: 'Ann' } as const;
const bo = { type: 'optional', email: 'bo@x.example', displayName: 'bo' } as const;

it.each([
  [' bo@x.example ', undefined, [ann, bo]],
  [' ', undefined, [ann]],
  ['bo', undefined, { code: 'CALENDAR_FREE_BUSY_PARTICIPANT_EMAIL_INVALID' }],
  [ann.email, undefined, { code: 'CALENDAR_FREE_BUSY_PARTICIPANT_ALREADY_EXISTS' }],
  [ann.email, ann.email, [{ ...ann, type: 'optional' }]],
  [bo.email, ann.email, [bo]],
])('enters "%s" in place of %s', (email, edited, expected) => {
  expect(applyParticipantEntry([ann], { email, type: 'optional' }, edited).value).toMatchObject(
    expected,
  );
});

it('lists someone who was in both lists once after an edit', () => {
  const twice = [ann, { ...ann, type: 'optional' } as const];
  expect(applyParticipantEntry(twice, bo, ann.email).value).toEqual([bo]);
});
