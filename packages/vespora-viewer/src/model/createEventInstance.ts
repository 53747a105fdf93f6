/*
 * Fills in the required fields of an event from defaults, so that callers pass just an id, a
 * start, an end and whatever differs.
 */
import {
  CalendarSourceEnum,
  CalendarTypeEnum,
  CalendarViewEventTypeEnum,
  EventResponseStatus,
  EventStatus,
} from './enums.ts';
import type { EventInstance } from './types.ts';

/** Completes an instance: a confirmed, accepted event that can't be moved or deleted. */
export function createEventInstance(
  fields: Pick<EventInstance, 'id' | 'start' | 'end'> & Partial<EventInstance>,
): EventInstance {
  // The given fields come last and win, even when one is explicitly undefined. Without an
  // `eventId`, the event counts as a series of its own.
  return {
    eventId: fields.id,
    calendarId: '',
    navId: '',
    folderId: '',
    type: CalendarTypeEnum.DEFAULT,
    eventType: CalendarViewEventTypeEnum.NORMAL,
    title: '',
    originSubject: fields.title ?? '',
    allDay: false,
    status: EventStatus.confirmed,
    selfStatus: EventResponseStatus.Accepted,
    senderId: '',
    uniqueId: '',
    ownerUid: '',
    source: CalendarSourceEnum.PALL,
    acl: {},
    draggable: false,
    resizeable: false,
    interaction: false,
    canDelete: false,
    ...fields,
  };
}
