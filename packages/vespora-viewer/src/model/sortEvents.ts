/*
 * Builds the rows of a schedule list from events: it orders them, finds those that collide and
 * copies what a row displays. Only events that take up the user's own time can collide, so all-day
 * events, tasks and called-off events are left out of that search. The caller's array is
 * reordered, and each row keeps its event in `originEvent`.
 */
import type { PrivilegeEnum } from './enums.ts';
import {
  isCanceledEvent,
  isFinishTaskEvent,
  isMyNormalEvent,
  isRejectEvent,
  isTaskEvent,
  isUnResponseEvent,
} from './eventStatus.ts';
import { getFormatTimeByEvent } from './eventTexts.ts';
import type { EventInstance } from './types.ts';

export interface ScheduleRow {
  id: string;
  color?: string;
  timeRange: string;
  title: string;
  privilege?: PrivilegeEnum;
  isTask: boolean;
  isFinishTask: boolean;
  isConflictEvent: boolean;
  isCanceledEvent: boolean;
  isRejectEvent: boolean;
  isUnResponseEvent: boolean;
  originEvent: EventInstance;
}

/** Back-to-back events don't collide. */
export const isConflict = (a: EventInstance, b: EventInstance) =>
  a.start < b.end && b.start < a.end;

export function isConflictEvent(
  event: EventInstance,
  eventList: readonly EventInstance[],
): boolean {
  // An event is not compared with itself, which is told by `id`, so the list may contain it.
  return (
    isMyNormalEvent(event) &&
    eventList.some(
      (other) => other.id !== event.id && isMyNormalEvent(other) && isConflict(event, other),
    )
  );
}

/** All events for which `isConflictEvent` holds, found in one sweep. */
function findConflicts(eventList: readonly EventInstance[]): Set<EventInstance> {
  const conflicts = new Set<EventInstance>();
  // `filter` makes a new array, so this sort leaves the order of `eventList` alone.
  const byStart = eventList
    .filter(isMyNormalEvent)
    .sort((a, b) => +a.start - +b.start || +a.end - +b.end);
  let endsLast: EventInstance | undefined;
  for (const event of byStart) {
    // Comparing with the latest-ending earlier event is enough: if any earlier one reaches past
    // this start, that one does too. After 09:00-09:30 and 09:00-12:00, an event at 11:00 is
    // checked against the one ending at 12:00, not against its direct predecessor by end.
    if (endsLast && isConflictEvent(event, [endsLast])) conflicts.add(event).add(endsLast);
    if (!endsLast || event.end > endsLast.end) endsLast = event;
  }
  return conflicts;
}

/** Sorts in place: cancelled, finished and declined events last, all-day ones first, then by start. */
export function sortEvents(eventList: EventInstance[], myOpenId: string): ScheduleRow[] {
  const isSettled = (event: EventInstance) =>
    isCanceledEvent(event) || isFinishTaskEvent(event, myOpenId) || isRejectEvent(event);
  // Booleans become 0 or 1, and a difference of 0 passes on to the next criterion. Full ties keep
  // their input order.
  eventList.sort(
    (a, b) => +isSettled(a) - +isSettled(b) || +b.allDay - +a.allDay || +a.start - +b.start,
  );
  const conflicts = findConflicts(eventList);
  return eventList.map((event) => ({
    id: event.id,
    color: event.color,
    timeRange: getFormatTimeByEvent(event),
    title: event.title,
    privilege: event.privilege,
    isTask: isTaskEvent(event),
    isFinishTask: isFinishTaskEvent(event, myOpenId),
    isConflictEvent: conflicts.has(event),
    isCanceledEvent: isCanceledEvent(event),
    isRejectEvent: isRejectEvent(event),
    isUnResponseEvent: isUnResponseEvent(event),
    originEvent: event,
  }));
}
