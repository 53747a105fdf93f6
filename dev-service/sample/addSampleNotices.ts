import type { Mailbox } from '../mailbox/openMailbox.ts';
import { changeUserNotices } from '../mailbox/userNotices.ts';

const quarterHour = 15 * 60_000;

export function addSampleNotices(mailbox: Mailbox, managed: Mailbox | undefined): void {
  const nextQuarter = Math.ceil(Date.now() / quarterHour) * quarterHour;
  const reminder = (id: string, subject: string, location: string, quartersAhead: number) => {
    const start = nextQuarter + quartersAhead * quarterHour;
    const times = { start, end: start + 4 * quarterHour, notifyTime: start - 2 * quarterHour };
    return { id, subject, location, ...times };
  };
  changeUserNotices(mailbox, {
    reminders: [
      reminder('berth-planning', 'Berth planning for next week', 'Harbour office, room 2', 1),
      reminder('crane-inspection', 'Crane 7 inspection', 'Quay 4', 12),
    ],
    quarantinedMails: 2,
    managedQuarantines: managed ? [managed.account.email] : [],
  });
}
