/*
 * Sets two quarantined mails, and lists the managed mailbox's address if there is such a mailbox.
 */
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { changeUserNotices } from '../mailbox/userNotices.ts';

export function addSampleNotices(mailbox: Mailbox, managed: Mailbox | undefined): void {
  changeUserNotices(mailbox, {
    quarantinedMails: 2,
    managedQuarantines: managed ? [managed.account.email] : [],
  });
}
