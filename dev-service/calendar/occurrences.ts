/*
 * Expands a stored series into its occurrences and looks up single ones by name. Wall-clock times
 * are handled as if they were UTC while the rule runs, and become real instants only when `spanOf`
 * compares them with a range. An occurrence's ID is its regular start, which stays the same when
 * an exception moves it, so deletions, additions and exceptions can all refer to it.
 */
import type { RpcEventTime, RpcRecurrenceRule } from 'corvane-request-routes';
import { dayjs } from 'corvane-utils';
import rrule from 'rrule';
import { type EventInstance, type StoredEvent, wholeEvent } from './StoredEvent.ts';
import { dayMs, fromWallMs, overlaps, type Span, spanOf, toWallMs } from './wallClock.ts';

const { RRule, Weekday } = rrule;

const recurrenceIdFormat = 'YYYYMMDD[T]HHmmss';

/** An occurrence is named by the wall-clock start that the rule gives it. */
export function toRecurrenceId(wallMs: number): string {
  return dayjs.utc(wallMs).format(recurrenceIdFormat);
}

/**
 * "20240701T080000" becomes "2024-07-01T08:00:00Z". Text of another shape is passed on unchanged
 * and can give NaN, which `occursAt` takes as no occurrence.
 */
function parseRecurrenceId(recurrenceId: string): number {
  return Date.parse(recurrenceId.replace(/^(....)(..)(..)T(..)(..)(..)$/, '$1-$2-$3T$4:$5:$6Z'));
}

/** The rule runs on wall-clock times, so a series keeps its hour when the clocks change. */
function toEngineRule(time: RpcEventTime, rule: RpcRecurrenceRule) {
  // The library counts from Monday.
  const toWeekday = (weekday: number, nth?: number) =>
    new Weekday((weekday + 6) % 7, nth || undefined);
  // An empty list is handed over as null, meaning no restriction.
  const listOrNull = <Item>(list: Item[] | undefined) => (list?.length ? list : null);
  // The end date includes its whole day, hence 23:59:59 below.
  const until = rule.hasUntil ? rule.computedUntil : undefined;
  // Weekdays here start at Sunday = 0, so `toWeekday` maps Sunday to 6 and Monday to 0. A `number`
  // of 0 becomes undefined and so means each such weekday, because the library refuses 0.
  return new RRule({
    freq: RRule[rule.freq],
    dtstart: new Date(toWallMs(time.start)),
    interval: rule.interval,
    wkst: toWeekday(rule.weekStart ?? 1),
    count: rule.hasCount ? rule.computedCount : null,
    until: until ? new Date(toWallMs({ ...until, hr: 23, min: 59, sec: 59 })) : null,
    byweekday: listOrNull(rule.byWeekdayList?.map((day) => toWeekday(day.weekday, day.number))),
    bymonthday: listOrNull(rule.byMonthdayList),
    bymonth: listOrNull(rule.byMonthList),
    bysetpos: listOrNull(rule.bySetPos),
  });
}

/**
 * Both bounds are inclusive, which lets `occursAt` ask for a single moment by passing the same
 * value twice.
 */
function listStarts(time: RpcEventTime, fromMs: number, toMs: number): number[] {
  if (!time.recurrenceRule) return [];
  return toEngineRule(time, time.recurrenceRule)
    .between(new Date(fromMs), new Date(toMs), true)
    .map((date) => date.getTime());
}

export function isSeries(event: StoredEvent): boolean {
  return event.content.time.recurrenceRule !== undefined;
}

/** Builds an instance without checking that the rule yields it. */
export function instanceOf(event: StoredEvent, recurrenceId = wholeEvent): EventInstance {
  if (recurrenceId === wholeEvent) return { event, recurrenceId, content: event.content };
  const { start, end, allDay, timeZone } = event.content.time;
  const startMs = parseRecurrenceId(recurrenceId);
  // The length is measured on the wall clock, so 09:00 to 10:00 stays so on days when the clocks
  // change.
  const endMs = startMs + toWallMs(end) - toWallMs(start);
  const time = { start: fromWallMs(startMs), end: fromWallMs(endMs), allDay, timeZone };
  // The exception is spread last, so its own time and texts replace those derived from the series.
  const content = { ...event.content, time, ...event.exceptions[recurrenceId] };
  // Cancelling the series outweighs the status of an exception.
  if (event.content.status === 'CANCELLED') content.status = 'CANCELLED';
  return { event, recurrenceId, content };
}

/**
 * A deletion wins over `only`; without an `only` list, nothing else is hidden.
 */
function isShown({ own, only }: StoredEvent, recurrenceId: string): boolean {
  return !own.deleted.includes(recurrenceId) && (only?.includes(recurrenceId) ?? true);
}

/** Whether the series has this occurrence. */
export function occursAt(event: StoredEvent, recurrenceId: string): boolean {
  if (event.added?.includes(recurrenceId)) return true;
  const startMs = parseRecurrenceId(recurrenceId);
  return !Number.isNaN(startMs) && listStarts(event.content.time, startMs, startMs).length > 0;
}

export function findOccurrence(event: StoredEvent, recurrenceId: string) {
  const exists = occursAt(event, recurrenceId) && isShown(event, recurrenceId);
  return exists ? instanceOf(event, recurrenceId) : undefined;
}

/** The event itself, or the occurrences of a series, as far as they touch the range. */
export function listInstances(event: StoredEvent, range: Span): EventInstance[] {
  const { time } = event.content;
  let ids = [wholeEvent];
  if (isSeries(event)) {
    // The extra day covers the distance between any zone's clocks and UTC.
    const from = range.start - dayMs - (toWallMs(time.end) - toWallMs(time.start));
    const regular = listStarts(time, from, range.end + dayMs).map(toRecurrenceId);
    // Exceptions are included wherever their regular start lies, because a move may have brought
    // them into the range. The set drops IDs that are also regular, and the last filter below
    // removes what doesn't touch the range.
    ids = [...new Set([...regular, ...(event.added ?? []), ...Object.keys(event.exceptions)])];
  }
  return ids
    .filter((id) => isShown(event, id))
    .map((id) => instanceOf(event, id))
    .filter(({ content }) => overlaps(spanOf(content.time), range));
}

export function byStart(a: EventInstance, b: EventInstance): number {
  return spanOf(a.content.time).start - spanOf(b.content.time).start;
}
