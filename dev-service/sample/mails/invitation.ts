import { SystemFolder } from '../../mailbox/folders.ts';
import { clara, jonas, mei } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

const day = 24 * 60 * 60 * 1000;
const uid = 'quay-4-planning@northmere.example';

/** A meeting in three days that waits for a response. */
export function invitation(now = new Date()): SampleMail {
  const date = new Date(now.getTime() + 3 * day);
  const at = (hr: number, min: number) => {
    const [y, m, d] = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
    return { y, m, d, hr, min, sec: 0 };
  };
  const timeZone = {
    id: Intl.DateTimeFormat().resolvedOptions().timeZone,
    offset: -date.getTimezoneOffset() * 60_000,
  };
  const location = 'Meeting room Pilot, second floor';
  return {
    folderId: SystemFolder.Inbox,
    from: jonas,
    to: [clara, mei],
    subject: 'Invitation: Planning for quay 4',
    hoursAgo: 3,
    body: `<p>Hello both,</p><p>let us settle the crane shifts for quay 4 before Halvorsen delivers.</p>
      <p>Place: ${location}<br>Please bring last month's figures.</p><p>Jonas</p>`,
    calendar: {
      id: uid,
      method: 'REQUEST',
      cancel: false,
      clientExtraInfo: { calLatest: true },
      event: {
        uid,
        location,
        subject: 'Planning for quay 4',
        organizer: jonas,
        required: [clara, mei],
        optional: [],
        time: { start: at(10, 0), end: at(11, 30), allDay: false, timeZone },
      },
    },
  };
}
