/*
 * Exercises the time helpers through their index: moments in named, deprecated and unknown zones,
 * rules from the mail service, offsets, weeks and the day-change timer. One group of `safeTz`
 * cases runs under three device zones, because the results must not depend on where the code runs.
 * Many dates lie on clock changes, where a day has 23 or 25 hours or lacks its midnight. Mocks,
 * the stubbed device zone and fake timers are undone after each test.
 */
import { GlobalErrCode } from 'corvane-err-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  convertRawWsTimeZoneToSafeTzDstRule,
  createDayChangeTimer,
  dayjs,
  getUtcOffsetMinutes,
  getWeekEndOfDate,
  getWeekStartOfDate,
  guessCurrentTimeZone,
  isTimeInDST,
  type RawWsTimeZoneRule,
  removeMsFromISODateString,
  resolveSafeTimeZoneByCorvaneTimeZone,
} from './index.ts';

/**
 * `safeTz` uses the offset only for an id that the runtime does not know, so known zones can leave
 * it at 0.
 */
const zone = (timeZone: string, utcOffsetMinutes = 0) => ({ timeZone, utcOffsetMinutes });
const shanghai = zone('Asia/Shanghai');
const berlin = zone('Europe/Berlin');
const cairo = zone('Africa/Cairo');
const azores = zone('Atlantic/Azores');
const havana = zone('America/Havana');

/** Central European rules, as the mail service tells them. */
const rawRule = (isDaylight: boolean): RawWsTimeZoneRule => ({
  tzoffsetFrom: isDaylight ? '3600000' : '7200000',
  tzoffsetTo: isDaylight ? '7200000' : '3600000',
  dtStart: {
    year: '1996',
    month: '3',
    day: '31',
    hour: isDaylight ? '2' : '3',
    minute: '0',
    second: '0',
  },
  recurRuleList: [
    { byMonthList: [isDaylight ? '3' : '10'], byDayList: [{ number: '-1', weekday: 'SU' }] },
  ],
});
/**
 * The start date in March serves both entries, since the yearly change takes its month and weekday
 * from the recurrence and only the time of day from the start.
 */
const rawZone = { daylightcList: [rawRule(true)], standardcList: [rawRule(false)] };

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue(undefined);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

// New York changes its clocks on 10 March and 3 November 2024.
describe.each(['UTC', 'America/New_York', 'Asia/Shanghai'])(
  'safeTz on a device in %s',
  (device) => {
    beforeEach(() => {
      vi.stubEnv('TZ', device);
      // Proves that the runtime took up the stubbed `TZ`; otherwise the three runs could all use
      // the same zone unnoticed.
      expect(Intl.DateTimeFormat().resolvedOptions().timeZone).toBe(device);
    });

    // The first shown time, 02:30 on 10 March, does not exist on a New York clock, so a detour
    // through the device's local time would shift it. `Mars/Base` is unknown and shows its fixed
    // 480 minutes.
    it.each([
      ['2024-03-09T18:30:00Z', shanghai, '2024-03-10T02:30:00+08:00'],
      ['2024-03-10T06:00:00Z', shanghai, '2024-03-10T14:00:00+08:00'],
      ['2024-03-10T06:00:00Z', zone('Mars/Base', 480), '2024-03-10T14:00:00+08:00'],
      ['2024-07-01T12:00:00Z', zone('Asia/Kolkata'), '2024-07-01T17:30:00+05:30'],
      ['2024-07-01T12:00:00Z', zone('PST'), '2024-07-01T05:00:00-07:00'],
      ['2024-07-01T12:00:00Z', zone('UTC'), '2024-07-01T12:00:00+00:00'],
    ])('shows %s in a zone', (instant, timeZone, shown) => {
      const moment = dayjs.safeTz(new Date(instant), timeZone);
      expect(moment.format()).toBe(shown);
      expect(moment.toISOString()).toBe(instant.replace('Z', '.000Z'));
      // The first 19 characters leave out the offset, so the text has to be read by the zone's own
      // clock.
      expect(dayjs.safeTz(shown.slice(0, 19), timeZone).valueOf()).toBe(Date.parse(instant));
    });

    it('reckons by the calendar and the clocks of the zone', () => {
      const before = dayjs.safeTz('2024-03-30 12:00', berlin);
      // Berlin skips from 02:00 to 03:00 on 31 March, so one calendar day later it is 12:00 again,
      // but 24 hours later it is 13:00.
      expect(before.add(1, 'day').format()).toBe('2024-03-31T12:00:00+02:00');
      expect(before.add(24, 'hour').format()).toBe('2024-03-31T13:00:00+02:00');
      expect(before.add(1, 'day').startOf('day').format()).toBe('2024-03-31T00:00:00+01:00');
      expect(before.endOf('month').format()).toBe('2024-03-31T23:59:59+02:00');
      expect(before.set('month', 6).hour(9).format()).toBe('2024-07-30T09:00:00+02:00');
      // It is 23:00 in Berlin by then, still the same day, while a device in Shanghai is already
      // on the next one.
      expect(before.isSame(before.add(11, 'hour'), 'day')).toBe(true);
      // Only 47 hours lie between the two, yet they count as two whole days.
      expect(before.add(2, 'day').diff(before, 'day')).toBe(2);
      expect(dayjs.safeTz('2024-03-10 02:30', shanghai).add(6, 'hour').format('HH:mm')).toBe(
        '08:30',
      );
    });

    it('keeps the shown time on request', () => {
      // Read by the device's clock, so the instant differs between the runs; only the shown 09:15
      // has to stay.
      const moment = dayjs('2024-07-01 09:15');
      expect(moment.safeTz(berlin, true).format()).toBe('2024-07-01T09:15:00+02:00');
      expect(moment.safeTz(shanghai, true).safeTz(berlin, true).utcOffset(0, true).format()).toBe(
        '2024-07-01T09:15:00+00:00',
      );
    });
  },
);

describe('safeTz', () => {
  it('handles times that clocks skip or show twice', () => {
    // The clock skips 02:30; read with the offset before the change, +01:00, it is the instant
    // shown as 03:30.
    expect(dayjs.safeTz('2024-03-31 02:30', berlin).format()).toBe('2024-03-31T03:30:00+02:00');
    // The clock shows 02:30 twice, and the text means the first time. An hour later it is 02:30
    // again at +01:00, and the start of that hour must not fall back into the first pass.
    const first = dayjs.safeTz('2024-10-27 02:30', berlin);
    expect(first.format()).toBe('2024-10-27T02:30:00+02:00');
    expect(first.add(1, 'hour').startOf('hour').format()).toBe('2024-10-27T02:00:00+01:00');

    // Cairo goes from 00:00 straight to 01:00 on this day, so the day starts at 01:00.
    expect(dayjs.safeTz('2024-04-26 12:00', cairo).startOf('day').format()).toBe(
      '2024-04-26T01:00:00+03:00',
    );
    // The clocks go back from 01:00 to 00:00, so midnight comes twice and the day starts at the
    // first.
    const day = dayjs.safeTz('2024-10-27 12:00', azores);
    expect(day.startOf('day').format()).toBe('2024-10-27T00:00:00+00:00');
    // Here the last hour of the day is repeated, and the day ends with the second pass, at +02:00.
    expect(dayjs.safeTz('2024-10-31 12:00', cairo).endOf('day').format()).toBe(
      '2024-10-31T23:59:59+02:00',
    );
  });

  it('follows a daylight-saving rule where the zone is unknown', () => {
    const rule = convertRawWsTimeZoneToSafeTzDstRule(rawZone);
    expect(rule.value).toMatchObject({ dstSavingMinutes: 60, standardOffsetMinutes: 60 });
    if (rule.isErr()) return;
    // The offset of -300 is far from Berlin's, so falling back to it instead of using the rule
    // would show.
    const unknown = { timeZone: 'Unknown/Berlin', utcOffsetMinutes: -300, dstRule: rule.value };
    // Counted from 0, these are March and October, the months in which Berlin changes its clocks.
    for (const month of [2, 9]) {
      for (let hour = 0; hour < 31 * 24; hour += 1) {
        const instant = Date.UTC(2024, month, 1, hour);
        const expected = dayjs.safeTz(instant, berlin).format();
        expect(dayjs.safeTz(instant, unknown).format()).toBe(expected);
      }
    }

    const { dstStart, dstEnd } = rule.value;
    // Swapped, daylight saving starts in October and ends in March. It then spans the new year, so
    // 1 January has 60 + 60 = 120 minutes.
    const southern = { ...rule.value, dstStart: dstEnd, dstEnd: dstStart };
    expect(dayjs.safeTz(Date.UTC(2024, 0), { ...unknown, dstRule: southern }).utcOffset()).toBe(
      120,
    );
    // Month 13 and an ordinal above 5 make the rule unusable, which leaves the fixed offset.
    for (const change of [{ byMonth: 13 }, { byWeekday: { nth: 1e9, weekday: 'SU' } }]) {
      const broken = { ...dstStart, rule: { ...dstStart.rule, ...change } };
      const dstRule = { ...rule.value, dstStart: broken };
      expect(dayjs.safeTz(Date.UTC(2024, 0), { ...unknown, dstRule }).utcOffset()).toBe(-300);
    }
  });

  it('reads texts by a format, and what is no time as an invalid moment', () => {
    expect(dayjs.safeTz('31/12/2024 23:59', 'DD/MM/YYYY HH:mm', shanghai).toISOString()).toBe(
      '2024-12-31T15:59:00.000Z',
    );
    // A `Date` holds at most 8.64e15 milliseconds, so 1e20 is no time either. Further steps must
    // neither throw nor make such a moment valid.
    for (const input of ['tomorrow', Number.NaN, 1e20, null]) {
      expect(dayjs.safeTz(input, shanghai).add(1, 'day').startOf('day').isValid()).toBe(false);
    }
  });

  it('reports an unknown zone once', () => {
    // This id must not be used by an earlier test here, because reported ids are remembered across
    // tests.
    for (let times = 0; times < 3; times += 1) dayjs.safeTz(0, zone('Nowhere/Land', 90));
    expect(vi.mocked(console.warn).mock.calls).toEqual([
      ['timezone: Nowhere/Land is not supported, fallback to utc offset mode: 90'],
    ]);
  });
});

describe('time zones', () => {
  it('resolves the user setting, or else the device’s zone', () => {
    vi.stubEnv('TZ', 'Asia/Tokyo');
    const setting = { id: 'Asia/Kolkata', offset: 19_800_000 };
    expect(resolveSafeTimeZoneByCorvaneTimeZone(setting)).toEqual(zone('Asia/Kolkata', 330));
    expect(resolveSafeTimeZoneByCorvaneTimeZone(undefined)).toEqual(zone('Asia/Tokyo', 540));
    expect(guessCurrentTimeZone()).toEqual(zone('Asia/Tokyo', 540));
  });

  it('tells the offset of a zone', () => {
    expect(getUtcOffsetMinutes(Date.UTC(2024, 6), 'America/St_Johns').value).toBe(-150);
    // `AST` is the deprecated id of Anchorage, which is at -480 in July.
    expect(getUtcOffsetMinutes(new Date(2024, 6), 'AST').value).toBe(-480);
    expect(getUtcOffsetMinutes(0, 'Nowhere').value).toEqual({
      code: GlobalErrCode.TIMEZONE_UNRECOGNIZABLE,
      reason:
        'time zone unrecognizable: Nowhere, maybe time zone is wrong, or the runtime not support this time zone',
    });
  });

  // Summer in Sydney falls around the new year, so its two answers are the reverse of Berlin's.
  it.each([
    ['Europe/Berlin', false, true],
    ['Australia/Sydney', true, false],
    ['Asia/Shanghai', false, false],
    ['Nowhere', false, false],
  ])('knows daylight saving in %s', (timeZone, inJanuary, inJuly) => {
    expect(isTimeInDST(new Date('2024-01-15'), timeZone, 0)).toBe(inJanuary);
    expect(isTimeInDST(new Date('2024-07-15'), timeZone, 0)).toBe(inJuly);
  });
});

describe('convertRawWsTimeZoneToSafeTzDstRule', () => {
  const daylight = rawRule(true);
  const recurrence = { byMonthList: ['3'], byDayList: [{ number: '1', weekday: 'SU' }] };

  // The reason names the first problem in reading order: the second row breaks both the offset and
  // the recurrence, and only the offset is reported.
  it.each([
    [{}, 'daylightcList or standardcList is empty'],
    [
      { tzoffsetTo: 'abc', recurRuleList: [] },
      'tzoffsetFrom or tzoffsetTo is not a number, tzoffsetFrom: 3600000, tzoffsetTo: abc',
    ],
    [
      { dtStart: { ...daylight.dtStart, second: '' } },
      'year, month, day, hour, minute or second is not a number, value: {"year":"1996","month":"3","day":"31","hour":"2","minute":"0","second":""}',
    ],
    [
      { dtStart: undefined },
      'year, month, day, hour, minute or second is not a number, value: undefined',
    ],
    [{ recurRuleList: [] }, 'recurRuleList is empty'],
    [{ recurRuleList: [{}] }, 'byMonthList is empty'],
    [{ recurRuleList: [{ ...recurrence, byMonthList: [] }] }, 'byMonthList is empty'],
    [
      { recurRuleList: [{ ...recurrence, byMonthList: ['x'] }] },
      'byMonth is not a number, byMonthList: ["x"]',
    ],
    [{ recurRuleList: [{ ...recurrence, byDayList: [] }] }, 'byDayList is empty'],
    // "Every 21 March", as Iran had it.
    [{ recurRuleList: [{ byMonthList: ['3'] }] }, 'byDayList is empty'],
    [
      { recurRuleList: [{ ...recurrence, byDayList: [{ number: 'x', weekday: 'SU' }] }] },
      'number is not a number, number: x',
    ],
  ])('says what is wrong with %j', (change, reason) => {
    // An empty change would leave a valid entry, so that row empties the list instead.
    const isEmpty = Object.keys(change).length === 0;
    const broken = {
      daylightcList: isEmpty ? [] : [{ ...daylight, ...change }],
      standardcList: [rawRule(false)],
    };
    expect(convertRawWsTimeZoneToSafeTzDstRule(broken).value).toEqual({
      code: GlobalErrCode.TIMEZONE_RAW_WS_TIME_ZONE_INVALID,
      reason,
    });
  });
});

it('finds the start and the end of a week', () => {
  const sunday = dayjs.safeTz('2024-03-31 12:00', berlin);
  expect(getWeekStartOfDate(sunday, { weekStart: 1 }).format()).toBe('2024-03-25T00:00:00+01:00');
  expect(getWeekStartOfDate(sunday, { weekStart: 0 }).format()).toBe('2024-03-31T00:00:00+01:00');
  // The week ends after Berlin's change to +02:00, so 23:59:59.999 there is 21:59:59.999 in UTC.
  expect(getWeekEndOfDate(sunday, { weekStart: 1 }).toISOString()).toBe('2024-03-31T21:59:59.999Z');
  expect(() => getWeekStartOfDate(sunday, { weekStart: 7 })).toThrow(
    'weekStart must be between 0 and 6',
  );
  expect(() => getWeekEndOfDate(sunday, { weekStart: 1.5 })).toThrow(
    'weekStart must be an integer',
  );
});

it.each([
  ['2024-05-01T08:00:00.123Z', '2024-05-01T08:00:00Z'],
  ['2024-05-01T08:00:00.12Z', '2024-05-01T08:00:00.12Z'],
  ['2024-05-01T08:00:00.123+08:00', '2024-05-01T08:00:00.123+08:00'],
])('takes the milliseconds out of %s', (text, expected) => {
  expect(removeMsFromISODateString(text)).toBe(expected);
});

describe('createDayChangeTimer', () => {
  it('calls each subscriber once a day, at midnight in its zone', () => {
    vi.useFakeTimers({ now: new Date('2024-03-30T22:59:59.500Z') });
    const { subscribe, checkDayChange } = createDayChangeTimer({ initialTimeZone: berlin });
    checkDayChange();
    expect(vi.getTimerCount()).toBe(0);

    const callback = vi.fn();
    // The same callback counts once, so the single `leave` below ends the last subscription and
    // its timer.
    subscribe(callback);
    const leave = subscribe(callback);
    vi.advanceTimersByTime(499);
    expect(callback).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(callback).toHaveBeenCalledTimes(1);
    // The clocks go forward on this day.
    vi.advanceTimersByTime(23 * 3_600_000 - 1);
    expect(callback).toHaveBeenCalledTimes(1);
    vi.advanceTimersByTime(1);
    expect(callback).toHaveBeenCalledTimes(2);

    // Setting the clock does not fire the timer, much like sleep. The check finds 1 May instead of
    // 1 April and calls once, not once for each missed day.
    vi.setSystemTime(new Date('2024-05-01T12:00:00Z'));
    checkDayChange();
    expect(callback).toHaveBeenCalledTimes(3);
    leave();
    expect(vi.getTimerCount()).toBe(0);
  });

  it('does not spin in a zone that has no midnight on some day', () => {
    // One second before a midnight that Cairo's clocks skip.
    vi.useFakeTimers({ now: new Date('2024-04-25T21:59:59Z') });
    const setTimer = vi.spyOn(globalThis, 'setTimeout');
    const callback = vi.fn();
    createDayChangeTimer({ initialTimeZone: cairo }).subscribe(callback);
    vi.advanceTimersByTime(60_000);
    expect(callback).toHaveBeenCalledTimes(1);
    // One timer is set on subscribing and one after the change; a next day that never got past the
    // present would set them endlessly.
    expect(setTimer).toHaveBeenCalledTimes(2);
  });

  it('follows its owner into another zone without a call', () => {
    // It is 11:30 in Havana and 23:30 in Shanghai, so the new zone's midnight is 30 minutes away.
    vi.useFakeTimers({ now: new Date('2024-07-01T15:30:00Z') });
    const callback = vi.fn();
    const timer = createDayChangeTimer({ initialTimeZone: havana });
    timer.subscribe(callback);
    timer.updateTimeZone(shanghai);
    timer.updateTimeZone({ ...shanghai });
    vi.advanceTimersByTime(30 * 60_000 - 1);
    expect(callback).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(callback).toHaveBeenCalledTimes(1);
    timer.destroy();
    expect(vi.getTimerCount()).toBe(0);
  });
});
