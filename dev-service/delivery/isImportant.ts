/*
 * Decides by the mailbox's settings whether an incoming mail counts as important. If the feature
 * is off, the answer is no at once. Otherwise one enabled criterion is enough, and the checks
 * written as functions run just when their setting is on and no earlier criterion has matched.
 */
import type { NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ContactBook } from '../people/ContactBook.ts';
import type { Directory } from '../people/Directory.ts';
import { importantMail } from '../settings/mailSettings.ts';

/** Whether the mailbox's settings for important mail tag an incoming mail. */
export function isImportant(
  mailbox: Mailbox,
  { from, to, cc, bcc, highPriority }: NewMail,
  directory: Pick<Directory, 'find' | 'managerOf'>,
): boolean {
  const settings = importantMail.read(mailbox);
  if (!settings.enabled) return false;
  const { email } = mailbox.account;
  const sender = from.email.toLowerCase();
  const isFromManager = () => {
    const owner = directory.find(email);
    // Without a manager the left side is undefined, which can't equal the sender's address.
    return owner !== undefined && directory.managerOf(owner)?.email.toLowerCase() === sender;
  };
  const isOnlyRecipient = () => {
    const recipients = [...to, ...cc, ...bcc];
    // Counts `to`, `cc` and `bcc` together, so an address listed twice already fails.
    return recipients.length === 1 && recipients[0]?.email.toLowerCase() === email.toLowerCase();
  };
  return (
    (settings.highPriority && highPriority === true) ||
    (settings.fromVipContacts && new ContactBook(mailbox).isVip(sender)) ||
    (settings.fromManager && isFromManager()) ||
    (settings.onlyToMe && isOnlyRecipient())
  );
}
