import { dayjs } from 'corvane-utils';
import { expect, it } from 'vitest';
import { withoutMovedEvent } from './movedEvent.ts';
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

it.each([
  { name: 'a single event', day: '03-23', rule: undefined, isOwn: true },
  // The clocks have changed since the first one.
  { name: 'a weekly series', day: '03-30', rule: {}, isOwn: true },
  { name: 'a weekly series on the day after', day: '03-31', rule: {}, isOwn: false },
  { name: 'a series that has ended', day: '04-06', rule: { count: 2 }, isOwn: false },
])("doesn't count the own time of $name", ({ day, rule, isOwn }) => {
  const timeZone = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
  const at = (time: string) => dayjs.safeTz(`2027-${time}`, timeZone).valueOf();
  const event = {
    startTimestamp: at('03-23 09:00'),
    endTimestamp: at('03-23 10:00'),
    allDay: false,
    timeZone,
    recurrenceRule: rule && { freq: 'WEEKLY' as const, interval: 1, weekStart: 1, ...rule },
  };
  const item = (from: string, to: string, status = 'busy') => ({
    startTime: { time: new Date(at(`${day} ${from}`)).toISOString() },
    endTime: { time: new Date(at(`${day} ${to}`)).toISOString() },
    status,
  });
  const own = item('09:00', '10:00', 'tentative');
  // Others at the same time stay, and so do longer ones.
  const others = [item('09:00', '10:00', 'free'), item('09:00', '10:00'), item('09:00', '11:00')];
  const range = { start: at(`${day} 00:00`), end: at(`${day} 23:59`) };
  expect(withoutMovedEvent([own, ...others], event, range)).toEqual(
    isOwn ? others : [own, ...others],
  );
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
