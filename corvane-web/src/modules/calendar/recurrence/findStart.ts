import type { ComposeEventTime, RecurrenceRule } from 'corvane-core-sdk';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { getRRule, getUTCEndOfTheDay } from './occurrences.ts';
import { toPositionRule } from './ruleForms.ts';
import { fromWallClock, toWallClock } from './wallClock.ts';

export type StartTimes = Pick<ComposeEventTime, 'startTimestamp' | 'recurrenceRule'>;

const once: RecurrenceRule = { freq: 'DAILY', interval: 1, weekStart: 1, count: 1 };

/** When an event starts at an instant, or else next after or last before it. */
export function findStart(
  { startTimestamp, recurrenceRule = once }: StartTimes,
  direction: 'after' | 'before',
  instant: number,
  zone: SafeTimeZoneInfo,
): number | undefined {
  const first = toWallClock(startTimestamp, zone);
  const rule = toPositionRule(recurrenceRule);
  const until = rule.until && getUTCEndOfTheDay(toWallClock(rule.until, zone));
  const found = getRRule({ ...rule, until }, first)[direction](
    new Date(toWallClock(instant, zone)),
    true,
  );
  if (!found) return undefined;
  // Converting back could pick the other instant of an hour that the clocks repeat.
  return found.getTime() === first ? startTimestamp : fromWallClock(found.getTime(), zone);
}
