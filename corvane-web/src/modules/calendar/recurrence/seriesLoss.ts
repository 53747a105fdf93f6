import type { SafeTimeZoneInfo } from 'corvane-utils';
import { findStart, type StartTimes } from './findStart.ts';

/**
 * What a series loses by a change of its times that may be meant otherwise: all occurrences but one, or
 * all that were to come, or all that have taken place.
 */
export function findSeriesLoss(
  before: StartTimes,
  after: StartTimes,
  zone: SafeTimeZoneInfo,
): { kind: 'others' | 'later' | 'earlier'; date: number } | undefined {
  const now = Date.now();
  const { startTimestamp: date } = after;
  if (!after.recurrenceRule) return { kind: 'others', date };
  const findNext = (times: StartTimes, from: number) => findStart(times, 'after', from, zone);
  if (findNext(before, now) && !findNext(after, now)) {
    return { kind: 'later', date: findStart(after, 'before', now, zone) ?? date };
  }
  if (before.startTimestamp >= now || date <= now) return undefined;
  // A series that has just begun may only move to another weekday.
  const second = findNext(before, before.startTimestamp + 1);
  return second && second <= date ? { kind: 'earlier', date } : undefined;
}
