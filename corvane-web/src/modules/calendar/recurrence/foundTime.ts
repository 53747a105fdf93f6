import type { ComposeEventTime } from 'corvane-core-sdk';
import { dayjs } from 'corvane-utils';
import { addDays } from '../timeFields/eventTimeRules.ts';
import { findStart } from './findStart.ts';
import { moveOntoRule, withStart } from './ruleForms.ts';
import { fromWallClock, getZone, type RecurrenceRuleOptions, toWallClock } from './wallClock.ts';
import { toWeekdayList } from './weekdays.ts';

/** The time of a series' next occurrence, today's included. Other events keep theirs. */
export function getComingTime(
  time: ComposeEventTime,
  options: RecurrenceRuleOptions,
): ComposeEventTime {
  const zone = getZone(options);
  const today = dayjs.safeTz(Date.now(), zone).startOf('day').valueOf();
  const start = findStart(time, 'after', today, zone);
  return start === undefined ? time : withStart(time, start, options);
}

/**
 * Moves a series to the time that was found for `shown`, one of its occurrences. The earlier ones stay
 * in it. A weekly rule that has only the weekday of the start moves along to another one, and a later
 * weekday moves its last day, so that it keeps its last occurrence.
 */
export function moveToFoundTime(
  series: ComposeEventTime,
  shown: ComposeEventTime,
  found: ComposeEventTime,
  options: RecurrenceRuleOptions,
): ComposeEventTime {
  const { recurrenceRule: rule, startTimestamp } = series;
  if (!rule) return found;
  const zone = getZone(options);
  const first = dayjs.utc(toWallClock(startTimestamp, zone));
  const start = dayjs.utc(toWallClock(found.startTimestamp, zone));
  const { freq, byWeekdayList = [], weekStart, until } = rule;
  const isOnFirstDay = byWeekdayList.every(({ weekday }) => weekday === first.day());
  const movesAlong = freq === 'WEEKLY' && isOnFirstDay;
  const toDayOfWeek = (weekday: number) => (weekday - weekStart + 7) % 7;
  const days = movesAlong ? toDayOfWeek(start.day()) - toDayOfWeek(first.day()) : 0;
  const movedRule = {
    ...rule,
    byWeekdayList: toWeekdayList([start.day()]),
    until: until && addDays(until, Math.max(0, days), zone),
  };
  const moved = { ...found, recurrenceRule: days === 0 ? rule : movedRule };
  if (shown.startTimestamp === startTimestamp) return moveOntoRule(moved, options);

  const firstDay = first.startOf('day').add(days, 'day').valueOf();
  const newStart = fromWallClock(firstDay + start.diff(start.startOf('day')), zone);
  return moveOntoRule(withStart(moved, newStart, options), options);
}
