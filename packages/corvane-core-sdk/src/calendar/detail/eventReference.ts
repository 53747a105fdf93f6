import type { CalendarEvent } from '../records.ts';

/** What tag and reminder writes need to know about an event. */
export interface CalendarEventReference {
  source: 'legacy' | 'mms';
  /** The id that the event was loaded with. */
  detailKey: string;
  calendarId?: string;
  recurrence?: { primaryId: string; isOccurrence: boolean };
}

type RecurrenceMarks = Pick<CalendarEvent, 'recurrenceId' | 'isRecurrenceEvent' | 'recurrenceRule'>;

export function isEventOccurrence(event: RecurrenceMarks): boolean {
  return Boolean(event.recurrenceId) || (event.isRecurrenceEvent && !event.recurrenceRule);
}

export function createCalendarEventReference(
  eventId: string,
  detail: (RecurrenceMarks & Pick<CalendarEvent, 'primaryId' | 'folderId'>) | undefined,
): CalendarEventReference | undefined {
  if (!detail) return undefined;
  const source = eventId.startsWith('corvane:') ? 'legacy' : 'mms';
  const isOccurrence = isEventOccurrence(detail);
  if (source === 'mms' && !detail.folderId && !isOccurrence) return undefined;
  const isRecurring = isOccurrence || detail.isRecurrenceEvent || detail.recurrenceRule;
  return {
    source,
    detailKey: eventId,
    ...(source === 'mms' && { calendarId: detail.folderId }),
    ...(isRecurring && { recurrence: { primaryId: detail.primaryId, isOccurrence } }),
  };
}

/** The id of the whole series, or of the event if it doesn't recur. */
export function getSeriesKey({ recurrence, detailKey }: CalendarEventReference): string {
  return recurrence?.primaryId || detailKey;
}
