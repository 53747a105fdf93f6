/*
 * Keeps a growing list of calendar changes in one mailbox record, where a client's position is
 * simply the number of entries it has seen.
 */
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';

const recordName = 'calendarChanges';
const calendarChanges = z
  .array(z.object({ folderId: z.string(), eventId: z.string().optional() }))
  .default([]);

type CalendarChange = z.output<typeof calendarChanges>[number];

/** Records a changed event, which clients pick up with their next refresh. */
export function noteCalendarChange({ records }: Mailbox, change: CalendarChange): void {
  records.write(recordName, [...calendarChanges.parse(records.read(recordName)), change]);
}

/**
 * With five entries and position 3, this reports the last two and returns 5 as the next position.
 * Folders and events are listed once each, and entries without an event id count only for their
 * folder.
 */
export function calendarChangesSince({ records }: Mailbox, position: number) {
  const all = calendarChanges.parse(records.read(recordName));
  const changes = all.slice(position);
  return {
    maxIncrementId: all.length,
    affectedFolders: [...new Set(changes.map(({ folderId }) => folderId))],
    updatedItems: [...new Set(changes.flatMap(({ eventId }) => eventId ?? []))],
  };
}
