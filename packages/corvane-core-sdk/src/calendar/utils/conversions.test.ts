import { onlineMeetingMetaKey } from 'corvane-interface';
import type { RpcEventTime } from 'corvane-request-routes';
import { describe, expect, it } from 'vitest';
import { createCalendarEventReference } from '../detail/eventReference.ts';
import { readCalendarOnlineMeeting } from '../onlineMeeting.ts';
import { advanceTimeToHalfOrFull } from './advanceTimeToHalfOrFull.ts';
import { resolveCalendarEventReminder } from './event.ts';
import {
  convertRPCEventTimeForReceiveToSDKEventTime as receive,
  convertSDKEventTimeToRPCEventTimeForCreate as send,
  toSafeTimeZone,
} from './eventTime.ts';
import { stripShareIdPrefix } from './stripShareIdPrefix.ts';

function wire(text: string) {
  const [y = 0, m = 0, d = 0, hr = 0, min = 0] = text.split(/\D/).map(Number);
  return { y, m, d, hr, min, sec: 0 };
}

const allDay = (id: string, start: string, end: string): RpcEventTime => ({
  start: wire(start),
  end: wire(end),
  allDay: true,
  timeZone: { id, offset: 0 },
});

describe('all-day times', () => {
  it.each([
    ['Europe/Berlin', '2024-06-08', '2024-06-10', '2024-06-07T22:00:00', '2024-06-09T21:59:59'],
    ['Europe/Berlin', '2024-03-31', '2024-04-01', '2024-03-30T23:00:00', '2024-03-31T21:59:59'],
    // Cairo has no midnight on 26 April.
    ['Africa/Cairo', '2024-04-25', '2024-04-26', '2024-04-24T22:00:00', '2024-04-25T21:59:59'],
    ['Africa/Cairo', '2024-04-26', '2024-04-27', '2024-04-25T22:00:00', '2024-04-26T20:59:59'],
    ['Africa/Cairo', '2024-10-31', '2024-11-01', '2024-10-30T21:00:00', '2024-10-31T21:59:59'],
    ['Australia/Sydney', '2024-04-07', '2024-04-08', '2024-04-06T13:00:00', '2024-04-07T13:59:59'],
  ])('in %s from %s to %s survive a round trip', (zone, start, end, ...expected) => {
    const time = receive(allDay(zone, start, end));
    expect([time.start, time.end]).toEqual(expected.map((utc) => Date.parse(`${utc}Z`)));
    const sent = send(time, toSafeTimeZone(time.timeZone));
    expect([sent.start, sent.end]).toEqual([wire(start), wire(end)]);
  });

  it('reads an end at the start as one day, and keeps an end that is not a midnight', () => {
    const hours = ({ start, end }: { start: number; end: number }) => (end - start) / 3_600_000;
    expect(hours(receive(allDay('UTC', '2024-06-08', '2024-06-08')))).toBeCloseTo(24);
    expect(hours(receive(allDay('UTC', '2024-06-08', '2024-06-08 12:00')))).toBe(12);
  });
});

it('converts a rule between its received and its sent form', () => {
  const recurrenceRule = {
    freq: 'MONTHLY' as const,
    interval: 2,
    weekStart: 9,
    byMonthdayList: [3],
    hasCount: false,
    computedCount: 5,
    hasUntil: true,
    computedUntil: { y: 2024, m: 11, d: 10 },
    byWeekdayList: [{ weekday: 1 }],
  };
  const time = { ...allDay('Europe/Berlin', '2024-06-03', '2024-06-04'), recurrenceRule };
  expect(receive(time).recurrenceRule).toBeUndefined();
  const series = receive({ ...time, recurrence: true });
  expect(send(series, toSafeTimeZone(series.timeZone)).recurrenceRule).toEqual({
    freq: 'MONTHLY',
    interval: 2,
    weekStart: 0,
    byMonthDayList: [3],
    until: { y: 2024, m: 11, d: 10 },
    byWeekdayList: [{ weekday: 1, number: 0 }],
  });
});

it.each([
  [undefined, { state: 'unknown' }],
  [[], { state: 'disabled' }],
  [[{ duration: -90_000 }, { duration: 0 }], { state: 'enabled', minutesBeforeStart: 1 }],
  [[{ duration: 0 }], { state: 'enabled', minutesBeforeStart: 0 }],
])('reads the alarms %j', (alarms, expected) => {
  expect(resolveCalendarEventReminder(alarms)).toEqual(expected);
});

it.each([
  ['{', { code: 'JSON_PARSE_SYNTAX_ERROR' }],
  ['{"provider":"","meetingId":"1"}', { code: 'CALENDAR_ONLINE_MEETING_INVALID_META' }],
  ['{"provider":"P","meetingId":"1","room":7}', { provider: 'P', room: 7 }],
  ['null', undefined],
])('reads the online meeting %s', (text, expected) => {
  const result = readCalendarOnlineMeeting({ newExtend: { [onlineMeetingMetaKey]: text } });
  expect(result?.value).toEqual(expected && expect.objectContaining(expected));
});

it.each([
  ['01T10:00:00', '01T10:00:00'],
  ['01T10:00:05', '01T10:30:00'],
  ['01T10:30:01', '01T11:00:00'],
  ['01T23:45:00', '02T00:00:00'],
])('rounds %s up to %s', (from, to) => {
  expect(advanceTimeToHalfOrFull(Date.parse(`2024-06-${from}`))).toBe(Date.parse(`2024-06-${to}`));
  const inNepal = (time: string) => Date.parse(`2024-06-${time}+05:45`);
  expect(advanceTimeToHalfOrFull(inNepal(from), 345)).toBe(inNepal(to));
});

it('tells the identity of an event', () => {
  const ids = ['share:005:a@b.c:7:x', 'share:x', '7'];
  expect(ids.map(stripShareIdPrefix)).toEqual(['7:x', 'share:x', '7']);
  const plain = { primaryId: 'p', folderId: '1', isRecurrenceEvent: false };
  const reference = createCalendarEventReference;
  expect(reference('corvane:1', plain)).toEqual({ source: 'legacy', detailKey: 'corvane:1' });
  expect(reference('1', { ...plain, folderId: '' })).toBeUndefined();
  expect(reference('1', { ...plain, isRecurrenceEvent: true, recurrenceId: '' })).toMatchObject({
    calendarId: '1',
    recurrence: { primaryId: 'p', isOccurrence: true },
  });
});
