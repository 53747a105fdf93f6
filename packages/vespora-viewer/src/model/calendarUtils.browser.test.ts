/*
 * Runs the calendar helpers on small events and compares the results with written-out
 * expectations, from sorting and conflicts to visible ranges, time texts and colours. Short dates
 * such as "03-10" stand for days of 2027, which fixes the weekdays in the results. The language is
 * shared state that one table switches to Chinese, so it is set back to English before each test.
 */
import { beforeEach, expect, it } from 'vitest';
import { applyLanguage } from '../i18n/applyLanguage.ts';
import {
  CalendarUtils,
  type EventInstance,
  PrivilegeEnum,
  timeUtils,
  transFromARGB,
} from '../index.ts';
import { ownCalendar, teamCalendar } from '../sample/mockInjectApiFactory.ts';
import { at, event, rangeText } from '../testing/renderViewer.tsx';
import { kitDate } from '../time/kitDate.ts';

beforeEach(() => applyLanguage('en'));

// "Long" and "Same start" begin together, so the stable sort keeps their input order. "Inside"
// collides with "Long" but not with "Same start", which is over by 09:30. "Touching" starts at
// 12:00, just as "Long" ends, and the task "Done" takes no part in conflicts although it overlaps
// both 09:00 events.
it('sorts settled events last and all-day ones first, and marks every conflict', () => {
  const events = [
    event('Cancelled', '03-10', '03-11', { status: 'cancelled', selfStatus: 'notResponded' }),
    event('Done', '03-10 08:00', '03-10 09:30', { isTbTask: true, finishStatus: { me: 2 } }),
    event('Touching', '03-10 12:00', '03-10 13:00'),
    event('Inside', '03-10 11:00', '03-10 11:30'),
    event('Long', '03-10 09:00', '03-10 12:00'),
    event('Same start', '03-10 09:00', '03-10 09:30'),
    event('Holiday', '03-10', '03-11'),
  ];
  const rows = CalendarUtils.sortEvents(events, 'me');
  expect(
    rows.map((row) => `${row.title} ${row.timeRange}${row.isConflictEvent ? ' !' : ''}`),
  ).toEqual([
    'Holiday All day',
    'Long 09:00-12:00 !',
    'Same start 09:00-09:30 !',
    'Inside 11:00-11:30 !',
    'Touching 12:00-13:00',
    'Cancelled All day',
    'Done 09:30 due',
  ]);
  // The cancelled event is still unanswered, but a cancelled event no longer waits for a response.
  expect(rows.some((row) => row.isUnResponseEvent)).toBe(false);
});

// The end is exclusive, so ending at 00:00 adds no day while 00:30 does. An event without length
// still gets its day, and the one that runs to December gets keys just for the days in view.
it.each([
  ['03-10 22:00', '03-11 00:00', ['2027-03-10'], false],
  ['03-10 22:00', '03-11 00:30', ['2027-03-10', '2027-03-11'], true],
  ['03-10 00:00', '03-10 00:00', ['2027-03-10'], false],
  ['03-10', '03-12', ['2027-03-10', '2027-03-11'], true],
  ['03-10', '12-31', ['2027-03-10', '2027-03-11', '2027-03-12'], true],
])('finds the days of an event from %s to %s', (start, end, days, isMultiple) => {
  const instance = event('Event', start, end);
  const navCache = new Map([[ownCalendar.navId, ownCalendar]]);
  const inView = ['03-09', '03-10', '03-11', '03-12'].map(at);
  const found = CalendarUtils.getGroupEventMap([instance], navCache, false, inView);
  expect([...found.keys()]).toEqual(days);
  expect(CalendarUtils.isMultipleDayEvent(instance)).toBe(isMultiple);
});

it('hides declined events of a calendar that only shares free and busy times', () => {
  const model = { ...teamCalendar.model, privilege: PrivilegeEnum.VIEW_FREE_BUSY };
  const navCache = new Map([['team', { ...teamCalendar, model }]]);
  const isShown = (fields: Partial<EventInstance>) =>
    CalendarUtils.isShowInCalendar(
      event('Event', '03-10', '03-11', { navId: 'team', isShareFolder: true, ...fields }),
      navCache,
    );
  expect([isShown({}), isShown({ selfStatus: 'declined' })]).toEqual([true, false]);
});

// Each row after the first breaks one condition.
it.each<[Partial<EventInstance>, boolean]>([
  [{}, true],
  [{ status: 'cancelled' }, false],
  [{ senderId: 'ingrid' }, false],
  [{ end: new Date(0) }, false],
  [{ extension: { personScheduleTag: 'yes' } }, false],
])('decides whether the organiser can cancel an event with %o', (fields, expected) => {
  // The far end keeps the event from being over whenever the test runs; the fields come after it
  // so that a row can replace it.
  const instance = event('Event', '03-10', '03-11', { end: new Date('2999'), ...fields });
  expect(CalendarUtils.canBeCanceledForEvent(instance, '123')).toBe(expected);
});

// March 2027 begins on a Monday, so the English month, with weeks from Sunday, reaches back to
// 02-28, while the Chinese one starts on 03-01.
it.each([
  ['en', 'month', '02-28 00:00 to 04-03 23:59'],
  ['zh', 'month', '03-01 00:00 to 04-04 23:59'],
  ['en', 'week', '03-07 00:00 to 03-13 23:59'],
  ['zh', 'week', '03-07 00:00 to 03-20 23:59'],
] as const)('covers the visible days in %s for the %s view', (language, view, expected) => {
  applyLanguage(language);
  const start = timeUtils.firstVisibleDay(at('03-10'), view).toDate();
  const end = timeUtils.lastVisibleDay(at('03-10'), view).toDate();
  expect(rangeText({ start, end })).toBe(expected);
});

// The all-day end is exclusive, so 03-12 reads as Mar 11. An end of 1 January 2028 brings in the
// year although the last day shown is still in 2027.
it('formats ranges within a day, a year and across years', () => {
  const { formatCalendarTime, formatInviteTimeForAllDay, formatBlockTime } = timeUtils;
  const start = kitDate(at('12-30 09:00'));
  expect([
    formatCalendarTime(start, start.add(1, 'hour')),
    formatCalendarTime(start, start.add(1, 'day')),
    formatCalendarTime(start, start.add(2, 'day')),
    formatInviteTimeForAllDay(at('03-10'), at('03-12')),
    formatInviteTimeForAllDay(at('12-31'), new Date(2028, 0, 1)),
    formatBlockTime(new Date(2020, 0, 1, 8)),
  ]).toEqual([
    'Dec 30 Thursday 09:00 - 10:00',
    'Dec 30 09:00 - Dec 31 09:00',
    '2027/12/30 09:00 - 2028/01/01 09:00',
    'Mar 10 Wednesday - Mar 11 Thursday',
    '2027/12/31 - 2027/12/31',
    '2020/01/01 Wednesday 08:00',
  ]);
});

it.each([
  [0xffa400, undefined, 'rgba(255,164,0,1)'],
  [0x80ff0000, undefined, `rgba(255,0,0,${128 / 255})`],
  [0x80ff0000, 1, 'rgba(255,0,0,1)'],
  [Number.NaN, undefined, 'rgba(0,0,0,1)'],
])('converts the colour %d with the alpha %s', (color, alpha, expected) => {
  expect(transFromARGB(color, alpha)).toBe(expected);
});
