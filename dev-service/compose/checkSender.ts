import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { Senders } from '../settings/senders.ts';

/** Refuses a sender address that the account may not use, and tells whether the mail names its delegate. */
export function checkSender(
  senders: Senders,
  email: string,
  scope: 'mail' | 'calendar' = 'mail',
): { isOnBehalf: boolean } {
  const matches = (identity: { email: string }) =>
    identity.email.toLowerCase() === email.toLowerCase();
  if ([...senders.alias, ...senders.pop].some(matches)) return { isOnBehalf: false };
  const delegator = senders[`${scope}Behalf`].find(matches);
  if (delegator) return { isOnBehalf: !delegator.sendsAs };
  throw new ServiceRefusal('mail.senderForbidden', 'You may not send mail as {0}.', email);
}
