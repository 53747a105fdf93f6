import type { ComposeEventData } from 'corvane-core-sdk';
import type { ScheduleItem } from 'corvane-request-routes';
import { emailKey } from 'corvane-spec';
import { dayjs, guessCurrentTimeZone } from 'corvane-utils';
import { getRRule } from '../recurrence/occurrences.ts';
import { fromWallClock, toWallClock } from '../recurrence/wallClock.ts';
import { resolveDisplayTime } from '../timeFields/eventTimeRules.ts';
import { isTaken, type MeetingPeriod, readState } from './periods.ts';

/** A saved event that is given another time. Whoever is in it is free at its old one. */
export interface MovedEvent {
  saved: ComposeEventData;
  emails: ReadonlySet<string>;
}

export function toMovedEvent(saved: ComposeEventData, ownerEmail: string | undefined): MovedEvent {
  const { requiredParticipants, optionalParticipants, meetingRooms, organizer } = saved;
  const people = [...requiredParticipants, ...optionalParticipants, ...meetingRooms];
  const emails = [ownerEmail, organizer?.email, ...people.map(({ email }) => email)];
  return { saved, emails: new Set(emails.flatMap((email) => (email ? emailKey(email) : []))) };
}

type SavedTime = Pick<
  ComposeEventData,
  'startTimestamp' | 'endTimestamp' | 'allDay' | 'recurrenceRule' | 'timeZone'
>;

/** When the event takes place, from `start` to `end`. */
function listTimes(event: SavedTime, start: number, end: number): MeetingPeriod[] {
  const { allDay: isAllDay, recurrenceRule: rule, timeZone = guessCurrentTimeZone() } = event;
  const { startTimestamp, endTimestamp } = resolveDisplayTime({ ...event, isAllDay }, timeZone);
  if (!rule) return [{ startTimestamp, endTimestamp }];
  const until = rule.until && dayjs.utc(toWallClock(rule.until, timeZone)).endOf('day').valueOf();
  const length = endTimestamp - startTimestamp;
  return getRRule({ ...rule, until }, toWallClock(startTimestamp, timeZone))
    .between(
      new Date(toWallClock(start - length, timeZone)),
      new Date(toWallClock(end, timeZone)),
      true,
    )
    .map((time) => fromWallClock(time.getTime(), timeZone))
    .map((time) => ({ startTimestamp: time, endTimestamp: time + length }));
}

/** The items don't name their events, so the moved one is known by its exact time. */
export function withoutMovedEvent(
  items: readonly ScheduleItem[],
  event: SavedTime,
  { start, end }: { start: number; end: number },
): ScheduleItem[] {
  const left = [...items];
  const isNear = (item: { time?: string } | undefined, time: number) =>
    // The last second of a whole day may be left out.
    Math.abs(Date.parse(item?.time ?? '') - time) <= 1000;
  for (const { startTimestamp, endTimestamp } of listTimes(event, start, end)) {
    const index = left.findIndex(
      ({ startTime, endTime, status }) =>
        isTaken(readState(status)) &&
        isNear(startTime, startTimestamp) &&
        isNear(endTime, endTimestamp),
    );
    if (index >= 0) left.splice(index, 1);
  }
  return left;
}
