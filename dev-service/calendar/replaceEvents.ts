import { z } from 'zod';
import type { ServiceContext } from '../ServiceContext.ts';
import { eraseEvent, writeEvent } from './eventChanges.ts';
import { createEvent, type EventContent } from './StoredEvent.ts';
import { fromInstant, localZone } from './wallClock.ts';
import { displayNameOf } from './wireRecords.ts';

/** Appointments as a test describes them. Times are in epoch milliseconds. */
export const plainEvents = z.array(
  z.object({
    id: z.string(),
    subject: z.string(),
    start: z.number(),
    end: z.number(),
    allDay: z.boolean().default(false),
    reminderMinutes: z.number().optional(),
    /** Whatever others can send besides, unchecked, such as a time without end or thousands of guests. */
    content: z.custom<Partial<EventContent>>().default({}),
  }),
);

/** Empties all of a user's own calendars, and puts these appointments into the default one. */
export function replaceEvents(
  context: ServiceContext,
  owner: string,
  events: z.output<typeof plainEvents>,
): void {
  const timeZone = localZone();
  const organizer = { email: owner, displayName: displayNameOf(owner) };
  context.calendars.transaction(() => {
    for (const event of context.calendars.eventsOf(owner)) eraseEvent(context, event);
    for (const {
      id: uid,
      subject,
      start,
      end,
      allDay,
      reminderMinutes = null,
      ...more
    } of events) {
      const span = { start: fromInstant(start, timeZone), end: fromInstant(end, timeZone) };
      const content = { subject, organizer, time: { ...span, allDay, timeZone }, ...more.content };
      writeEvent(context, createEvent({ owner, uid, folderId: '1' }, content, reminderMinutes));
    }
  });
}
