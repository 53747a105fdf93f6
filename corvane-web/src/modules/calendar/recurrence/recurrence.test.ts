/*
 * Checks the recurrence code from the outside, with dates that can be followed on a calendar. Most
 * of the examples run the way an editor would: an event becomes a view state, the reducer changes
 * it, the state becomes an event again, and the engine lists the dates. The later tests look at
 * single rules of that path, such as clock changes, the search for the last occurrence and rules
 * from other calendars. The tests share only constants and small builders, so they can run in any
 * order.
 */
import type { ComposeEventTime, RecurrenceRule } from 'corvane-core-sdk';
import { dayjs } from 'corvane-utils';
import { describe, expect, it } from 'vitest';
import { getRRule, getValidTime } from './occurrences.ts';
import { moveOntoRule, toPositionRule } from './ruleForms.ts';
import {
  convertEventTimeToViewState,
  convertEventTimeToViewStateWithAutoFallback,
  convertViewStateToEventTime,
  getReducer,
  type PartialRule,
  type RuleType,
} from './viewState.ts';
import { getZone, type RecurrenceRuleOptions, toWallClock } from './wallClock.ts';
import { toWeekdayList } from './weekdays.ts';

// The offsets are wrong on purpose: a zone that the runtime knows must not depend on them.
const inZone = (timeZoneId: string, weekStart = 1) => ({
  timeZoneId,
  weekStart,
  utcOffsetMinutes: 60,
});
const newYork = inZone('America/New_York');
/**
 * Reads a time as the wall clock of the zone shows it, New York unless told otherwise. A bare day
 * means its midnight there.
 */
const at = (time: string, options: RecurrenceRuleOptions = newYork) =>
  dayjs.safeTz(time, getZone(options)).valueOf();
/**
 * Without a rule the event is a single one. With one, the given parts override a plain weekly
 * rule, so a test names only what matters to it.
 */
const oneHour = (startTimestamp: number, rule?: Partial<RecurrenceRule>): ComposeEventTime => ({
  startTimestamp,
  endTimestamp: startTimestamp + 3_600_000,
  isAllDay: false,
  recurrenceRule: rule && { freq: 'WEEKLY', interval: 1, weekStart: 1, ...rule },
});

/**
 * The rule needs a count or an until, since `all()` would otherwise walk on to the engine's last
 * year.
 */
function listDates(
  { startTimestamp, recurrenceRule: rule }: ComposeEventTime,
  options: RecurrenceRuleOptions,
) {
  if (!rule) return '';
  const zone = getZone(options);
  // An until may be the midnight that begins the last day. Moved to 23:59, it lets in an
  // occurrence later on that day: until 23 December 00:00 still lists the one at 09:00.
  const until = rule.until && new Date(toWallClock(rule.until, zone)).setUTCHours(23, 59);
  // The engine's dates are wall-clock times written as UTC, so they are formatted as UTC too.
  // Formatting them in New York could show the day before.
  return getRRule({ ...rule, until }, toWallClock(startTimestamp, zone))
    .all()
    .map((date) => dayjs.utc(date).format('YYMMDD'))
    .join(' ');
}

const times = (count: number): PartialRule => ({ activeUntilType: 'count', count });
const until = (day: string): PartialRule => ({ activeUntilType: 'untilDate', until: at(day) });
/**
 * Sets the type for the month form and for the year form, so that one helper serves both. Each
 * form reads only its own.
 */
const onThe = (nthWeekday: 1 | 3 | -1, weekday: PartialRule['weekday']): PartialRule => ({
  activeByMonthType: 'weekday',
  activeByYearType: 'weekday',
  nthWeekday,
  weekday,
});

describe('the examples of RFC 5545, section 3.8.5.3', () => {
  // A row holds a name, the first day, the form, the change to it, the expected dates and, where
  // it matters, the first day of the week. The two rows on the start of the week show why: every
  // other Tuesday and Sunday from Tuesday 5 August gives the 10th if weeks begin on Monday, as
  // that Sunday still belongs to the first week. If they begin on Sunday, the next date is the
  // 17th.
  it.each<[string, string, RuleType, PartialRule, string, number?]>([
    [
      'daily, 10 times',
      '1997-09-02',
      'byDay',
      times(10),
      '970902 970903 970904 970905 970906 970907 970908 970909 970910 970911',
    ],
    [
      'every 10 days',
      '1997-09-02',
      'byDay',
      { ...times(5), interval: 10 },
      '970902 970912 970922 971002 971012',
    ],
    [
      'weekly, 10 times',
      '1997-09-02',
      'byWeek',
      times(10),
      '970902 970909 970916 970923 970930 971007 971014 971021 971028 971104',
    ],
    [
      'Tuesday and Thursday',
      '1997-09-02',
      'byWeek',
      { ...until('1997-10-06'), checkedWeekdays: [2, 4] },
      '970902 970904 970909 970911 970916 970918 970923 970925 970930 971002',
      0,
    ],
    [
      'every other Tuesday and Thursday',
      '1997-09-02',
      'byWeek',
      { ...times(8), interval: 2, checkedWeekdays: [2, 4] },
      '970902 970904 970916 970918 970930 971002 971014 971016',
      0,
    ],
    [
      'weeks from Monday',
      '1997-08-05',
      'byWeek',
      { ...times(4), interval: 2, checkedWeekdays: [2, 0] },
      '970805 970810 970819 970824',
      1,
    ],
    [
      'weeks from Sunday',
      '1997-08-05',
      'byWeek',
      { ...times(4), interval: 2, checkedWeekdays: [2, 0] },
      '970805 970817 970819 970831',
      0,
    ],
    [
      'the first Friday',
      '1997-09-05',
      'byMonth',
      { ...times(10), ...onThe(1, 5) },
      '970905 971003 971107 971205 980102 980206 980306 980403 980501 980605',
    ],
    [
      'the first Friday until',
      '1997-09-05',
      'byMonth',
      { ...until('1997-12-23'), ...onThe(1, 5) },
      '970905 971003 971107 971205',
    ],
    [
      'weekly until 24 December',
      '1997-09-02',
      'byWeek',
      until('1997-12-23'),
      '970902 970909 970916 970923 970930 971007 971014 971021 971028 971104 971111 971118 971125 971202 971209 971216 971223',
    ],
    [
      'every other Monday, Wednesday and Friday until 24 December',
      '1997-09-01',
      'byWeek',
      { ...until('1997-12-23'), interval: 2, checkedWeekdays: [1, 3, 5] },
      '970901 970903 970905 970915 970917 970919 970929 971001 971003 971013 971015 971017 971027 971029 971031 971110 971112 971114 971124 971126 971128 971208 971210 971212 971222',
      0,
    ],
    [
      'every other week, its first 13 dates',
      '1997-09-02',
      'byWeek',
      { ...times(13), interval: 2 },
      '970902 970916 970930 971014 971028 971111 971125 971209 971223 980106 980120 980203 980217',
      0,
    ],
    // The next three are rules of section 3.3.10 and of this editor, with dates from a calendar.
    [
      'the last working day',
      '1997-09-29',
      'byMonth',
      { ...times(3), ...onThe(-1, 'workingDay') },
      '970930 971031 971128',
    ],
    ['the 31st, or the last day', '2000-01-31', 'byMonth', times(4), '000131 000229 000331 000430'],
    [
      'a third Thursday each year',
      '1997-03-13',
      'byYear',
      { ...times(2), ...onThe(3, 4) },
      '970320 980319',
    ],
  ])('%s', (_name, day, activeRule, partialRule, expected, weekStart) => {
    // A row without a week start passes undefined, for which `inZone` takes Monday.
    const options = inZone('America/New_York', weekStart);
    const reduce = getReducer(options);
    let state = convertEventTimeToViewStateWithAutoFallback(oneHour(at(`${day} 09:00`)), options);
    // The form has to be selected first, because the next action changes whichever form is active.
    state = reduce(state, { type: 'selectRule', activeRule });
    state = reduce(state, { type: 'changeActiveRule', partialRule });
    const time = convertViewStateToEventTime(state, options);
    expect(listDates(time, options)).toBe(expected);

    // What the forms write they must also be able to read, so a second pass may not change any
    // date.
    const reopened = convertEventTimeToViewStateWithAutoFallback(time, options);
    expect(listDates(convertViewStateToEventTime(reopened, options), options)).toBe(expected);
  });
});

// Each range contains a change of the clocks: back in Berlin and Sydney, forward in Cairo. The
// change in Cairo falls on the last day itself and skips its midnight.
it.each([
  ['Europe/Berlin', '2024-10-01', '2024-11-10'],
  ['Africa/Cairo', '2024-04-20', '2024-04-26'],
  ['Australia/Sydney', '2024-03-25', '2024-04-10'],
])('keeps the first and last day of an all-day series in %s', (zone, from, to) => {
  const options = inZone(zone);
  const original = {
    ...oneHour(at(from, options), { freq: 'DAILY', until: at(to, options) }),
    isAllDay: true,
  };
  const reopen = (time: ComposeEventTime) =>
    convertViewStateToEventTime(
      convertEventTimeToViewStateWithAutoFallback(time, options),
      options,
    );
  // Two passes would show a drift that adds up with each opening. The match is partial because the
  // written rule also has a `userFreq`.
  expect(reopen(reopen(original))).toMatchObject(original);
});

it('moves the start and the until onto occurrences', () => {
  // 4 June is a Tuesday, so a rule for Monday and Wednesday begins on the 5th. The until on Sunday
  // the 16th goes back to Wednesday the 12th. At 22:00 in New York it is already the next day in
  // UTC, so weekdays taken from UTC would fail here.
  const rule = { byWeekdayList: toWeekdayList([1, 3]), count: 4, until: at('2024-06-16') };
  const state = convertEventTimeToViewStateWithAutoFallback(
    oneHour(at('2024-06-04 22:00'), rule),
    newYork,
  );
  // The chosen start stays, although the form's own start has moved.
  expect(state.userSettingStartTimestamp).toBe(at('2024-06-04 22:00'));
  expect(state.byWeek).toMatchObject({
    startTimestamp: at('2024-06-05 22:00'),
    until: at('2024-06-12 22:00'),
    activeUntilType: 'untilDate',
    count: 4,
  });
});

// The last rule is the hard one for the search from near the limit. Every third year from 2024
// meets a 29 February only every twelve years. A first look from 2063 finds none up to 2071, and
// the wider one from 2045 finds 2060.
it.each<Partial<RecurrenceRule>>([
  { freq: 'DAILY', interval: 7 },
  { freq: 'WEEKLY', interval: 3, byWeekdayList: toWeekdayList([0, 3]) },
  { freq: 'MONTHLY', interval: 5 },
  { freq: 'MONTHLY', interval: 5, byMonthDayList: [31, -1], bySetPos: [1] },
  { freq: 'YEARLY', interval: 3, byMonthList: [2], byMonthDayList: [29] },
])('finds the same last occurrence of %j as a walk from the start', (parts) => {
  // In UTC the wall clock equals the timestamp, so the engine can be called here without
  // conversion.
  const options = inZone('UTC');
  const startTimestamp = Date.UTC(2024, 0, 31, 9);
  const rule = {
    freq: 'DAILY' as const,
    interval: 1,
    weekStart: 1,
    until: Date.UTC(2071, 6, 9),
    ...parts,
  };
  // Adds 23:59:59, so that the walk includes the whole last day, as `getValidTime` does.
  const walked = getRRule({ ...rule, until: rule.until + 86_399_000 }, startTimestamp)
    .all()
    .at(-1);
  expect(getValidTime({ rule, startTimestamp, options }).value).toMatchObject({
    until: walked?.getTime(),
  });
});

it('keeps the last Monday of another calendar, even in a month with four', () => {
  const rule = { interval: 1, weekStart: 1, byWeekdayList: [{ weekday: 1, nth: -1 }] };
  const monthly = { ...rule, freq: 'MONTHLY' as const };
  // January 2027 has four Mondays, so the 25th is both the fourth and the last. The form must take
  // the position from the rule and not from the date.
  const time = oneHour(at('2027-01-25 09:00'), toPositionRule(monthly));
  const state = convertEventTimeToViewState(time, newYork).value;
  expect(state).toMatchObject({ byMonth: { activeByMonthType: 'weekday', nthWeekday: -1 } });
  const moved = moveOntoRule(oneHour(at('2027-02-02 09:00'), monthly), newYork);
  // Tuesday 2 February moves on to Monday the 22nd. The rule must come back in its original form,
  // with `nth`, as the position form serves only the search.
  expect(moved).toEqual(oneHour(at('2027-02-22 09:00'), monthly));
});

it("checks the start's weekday for a rule without one, and drops a rule without occurrences", () => {
  const tuesday = at('2024-06-04 09:00');
  const open = (rule: Partial<RecurrenceRule>) =>
    convertEventTimeToViewStateWithAutoFallback(oneHour(tuesday, rule), newYork);
  expect(open({ byWeekdayList: [] }).byWeek.checkedWeekdays).toEqual([2]);
  // With an interval of 0 the search finds no occurrence. The strict conversion reports that, and
  // the one with a fallback opens the event as if it had no rule.
  const impossible = { freq: 'DAILY', interval: 0 } as const;
  expect(convertEventTimeToViewState(oneHour(tuesday, impossible), newYork).isErr()).toBe(true);
  expect(open(impossible)).toMatchObject({ activeRule: 'byWeek', byDay: { interval: 1 } });
});
