import type { SendMailUser } from 'corvane-core-sdk';
import type { MailBoxDisplayItem } from 'corvane-utils';

/** The kit and the mail name the parts of an address differently. */
export function mailboxToRecipient({ addr, name }: MailBoxDisplayItem): SendMailUser {
  return { email: addr, name };
}
