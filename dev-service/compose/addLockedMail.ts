/*
 * Stores a confidential mail in two parts: the mailbox gets a mail whose body is only a password
 * prompt, while the real body and the password go into a record. One random id ties them together,
 * as it appears in a header, in the prompt's link and in the record's key.
 */
import { randomUUID } from 'node:crypto';
import { encode } from 'html-entities';
import type { Mail, NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';

/** Delivers a confidential mail as a password box, and keeps its text for the right password. */
export function addLockedMail({ mails, records }: Mailbox, mail: NewMail, password: string): Mail {
  const context = randomUUID();
  // The overrides come after the spread, so they win over the mail's own body, `isHtml` and
  // headers of the same name.
  const added = mails.add({
    ...mail,
    isHtml: true,
    headers: {
      ...mail.headers,
      'x-tervix-action-type': 'inputPassword',
      'x-tervix-confidentiality-mail': '1',
      'x-tervix-confidentiality-identity': context,
    },
    body: `<p>${encode(mail.from.name || mail.from.email)} has protected this mail with a password.</p>
      <p><input id="password" type="password" placeholder="Password">
      <a id="bodyLoadConfidentialMail" href="#" _confidentialcontext="${context}">Open</a></p>`,
  });
  records.write(`confidential:${context}`, {
    id: added.id,
    password,
    body: mail.body,
    isHtml: mail.isHtml,
  });
  return added;
}
