import type { SenderIdentities } from 'corvane-request-routes';
import { ServiceRefusal } from '../ServiceRefusal.ts';

/** Refuses a sender address that the account may not use, and tells whether it is another's. */
export function checkSender(identities: SenderIdentities, email: string): { isOnBehalf: boolean } {
  const isIn = (list: { email: string }[]) =>
    list.some((identity) => identity.email.toLowerCase() === email.toLowerCase());
  const { alias, pop, mailBehalf, calendarBehalf } = identities;
  if (isIn([...alias, ...pop])) return { isOnBehalf: false };
  if (isIn([...mailBehalf, ...calendarBehalf])) return { isOnBehalf: true };
  throw new ServiceRefusal('mail.senderForbidden', `You may not send mail as ${email}.`);
}
