/*
 * Checks the calendar's date arithmetic against real time zones while the device's own zone
 * varies. The suite repeats under three values of `TZ`, so a result that leaned on the device's
 * clock would fail on at least one of them. The zone is state of the dates module, so each test
 * sets it first and a hook resets it afterwards.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import * as dates from './dates.ts';

afterEach(() => {
  dates.setTimeZone(undefined);
  vi.unstubAllEnvs();
});

const iso = (date: Date) => date.toISOString().slice(0, 16);

describe.each(['UTC', 'America/New_York', 'Pacific/Auckland'])('on a device in %s', (device) => {
  beforeEach(() => vi.stubEnv('TZ', device));

  // Each day is one on which the clocks change, where the zone has such days.
  it.each([
    { zone: 'Asia/Tokyo', time: '2027-03-14T15:30Z', day: '2027-03-14T15:00', hours: 24 },
    { zone: 'Asia/Kathmandu', time: '2027-03-14T18:00Z', day: '2027-03-13T18:15', hours: 24 },
    { zone: 'America/New_York', time: '2027-03-15T03:30Z', day: '2027-03-14T05:00', hours: 23 },
    { zone: 'Europe/Berlin', time: '2027-10-31T22:30Z', day: '2027-10-30T22:00', hours: 25 },
    {
      zone: 'Australia/Lord_Howe',
      time: '2027-04-03T13:00Z',
      day: '2027-04-03T13:00',
      hours: 24.5,
    },
    // It has no midnight: the day begins at one o'clock.
    { zone: 'Africa/Cairo', time: '2027-04-30T12:00Z', day: '2027-04-29T22:00', hours: 23 },
  ])('reckons with the days of $zone', ({ zone, time, day, hours }) => {
    // The offset is 0 for every zone, so the expected days can only follow from the zone's name.
    dates.setTimeZone({ timeZone: zone, utcOffsetMinutes: 0 });
    const date = new Date(time);
    const start = dates.startOf(date, 'day');
    const next = dates.dayAfter(date);
    expect(iso(start)).toBe(day);
    expect(dates.diff(start, next, 'hours')).toBe(hours);
    expect(dates.eq(new Date(+next - 1), date, 'day')).toBe(true);
    expect(dates.eq(next, date, 'day')).toBe(false);
    // Counts calendar days, so the result is 1 even where the day lasts 23, 24.5 or 25 hours.
    expect(dates.diff(start, next, 'day')).toBe(1);
    expect(dates.dayAfter(next, -1)).toEqual(start);
    expect(dates.range(start, next)).toHaveLength(2);

    // Noon is read off the wall clock: in New York it comes only 11 elapsed hours after this day's
    // midnight.
    const noon = dates.atMinutes(date, 12 * 60);
    expect(dates.minutesOfDay(noon)).toBe(12 * 60);
    expect(dates.minutesOfDay(dates.add(noon, 1, 'day'))).toBe(12 * 60);
    expect(dates.merge(next, noon)).toEqual(dates.add(noon, 1, 'day'));
  });

  it('reckons with the weeks and months of a zone', () => {
    dates.setTimeZone({ timeZone: 'Asia/Tokyo', utcOffsetMinutes: 540 });
    // The first of February in Tokyo, a Monday, and still January on all these devices but one.
    const date = new Date('2027-01-31T15:30Z');
    expect(dates.weekday(date)).toBe(1);
    expect(iso(dates.startOf(date, 'month'))).toBe('2027-01-31T15:00');
    expect(iso(dates.startOfWeek(date, 0))).toBe('2027-01-30T15:00');
    expect(iso(dates.add(date, 1, 'month'))).toBe('2027-02-28T15:30');
    // It is 23:30 on 31 January in Tokyo; February has no 31st, so the day is clamped to the 28th.
    expect(iso(dates.add(new Date('2027-01-31T14:30Z'), 1, 'month'))).toBe('2027-02-28T14:30');
    // This February starts on a Monday and has 28 days, so it fills exactly four weeks.
    expect(dates.visibleDays(date, { firstOfWeek: () => 1 })).toHaveLength(28);
  });
});
