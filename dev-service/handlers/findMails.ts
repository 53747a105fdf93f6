import type { Person } from 'corvane-spec';
import type { Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';

/** The mail of an id; one that has moved or gone refuses the request. */
export function findMail({ mails }: Mailbox, mailId: string): Mail {
  const mail = mails.find(mailId);
  if (!mail) throw new ServiceRefusal('mail.notFound', 'This mail has been moved or deleted.');
  return mail;
}

/** The mails that a request names by their own ids or by those of their conversations. */
export function findMails(
  mailbox: Mailbox,
  { mails = [], sessions = [] }: { mails?: string[]; sessions?: string[] },
): Mail[] {
  return [
    ...mails.map((mailId) => findMail(mailbox, mailId)),
    ...sessions.flatMap((sessionId) => mailbox.mails.ofSession(sessionId)),
  ];
}

/** What a recipient with a mailbox here still has of a sent mail. */
export function findRecipientCopy(
  { mailboxOf }: Pick<ServiceContext, 'mailboxOf'>,
  { sessionId, messageId }: Mail,
  { email }: Person,
): Mail | undefined {
  return mailboxOf(email)
    ?.mails.ofSession(sessionId)
    .find((copy) => copy.messageId === messageId && !copy.deliveries);
}
