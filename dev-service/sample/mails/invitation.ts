/*
 * Describes one meeting and wraps it in an invitation mail. `quayPlanning` yields the uid and the
 * content, and `invitation` divides that content between the mail and its calendar part.
 */
import { dayMs, fromInstant, localZone } from '../../calendar/wallClock.ts';
import { SystemFolder } from '../../mailbox/folders.ts';
import { clara, jonas, mei } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

/** A meeting in three days that waits for a response. */
export function quayPlanning() {
  const timeZone = localZone();
  // Only the date of this moment matters, because `at` replaces the time of day.
  const date = fromInstant(Date.now() + 3 * dayMs, timeZone);
  // The overrides must follow the spread, or the current time would win. Start and end thus share
  // one date, at 10:00 and 11:30.
  const at = (hr: number, min: number) => ({ ...date, hr, min, sec: 0 });
  const location = 'Meeting room Pilot, second floor';
  const content = {
    location,
    subject: 'Planning for quay 4',
    body: `<p>Hello both,</p><p>let us settle the crane shifts for quay 4 before Halvorsen delivers.</p>
      <p>Place: ${location}<br>Please bring last month's figures.</p><p>Jonas</p>`,
    time: { start: at(10, 0), end: at(11, 30), allDay: false, timeZone },
  };
  return { uid: 'quay-4-planning@northmere.example', content };
}

/**
 * The same uid serves as calendar id and event uid, and it is constant, so repeated calls describe
 * the same meeting.
 */
export function invitation(): SampleMail {
  const { uid, content } = quayPlanning();
  // Keeps the HTML text out of the event; it becomes the body of the mail.
  const { body, ...event } = content;
  return {
    folderId: SystemFolder.Inbox,
    from: jonas,
    to: [clara, mei],
    subject: `Invitation: ${event.subject}`,
    hoursAgo: 3,
    body,
    calendar: {
      id: uid,
      method: 'REQUEST',
      cancel: false,
      clientExtraInfo: { calLatest: true },
      event: { ...event, uid, organizer: jonas, required: [clara, mei], optional: [] },
    },
  };
}
