/*
 * Provides a mail that holds only a password form, and separately stores the real text behind it.
 * The mail has to be added first, because `protectText` needs its id.
 */
import { SystemFolder } from '../../mailbox/folders.ts';
import type { Mail } from '../../mailbox/Mail.ts';
import type { Mailbox } from '../../mailbox/openMailbox.ts';
import { clara, mei } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

/**
 * Links the three parts: the identity header, the attribute on the link and the key of the stored
 * record. They must stay equal, or the form can't be matched with its text.
 */
const context = 'salary-review-2';

/** Shows a password box in place of its text; the password is "quayside". */
export const confidential: SampleMail = {
  folderId: SystemFolder.Inbox,
  from: mei,
  to: [clara],
  subject: 'Confidential: salary review, second round',
  hoursAgo: 8,
  headers: {
    'x-tervix-action-type': 'inputPassword',
    'x-tervix-confidentiality-mail': '1',
    'x-tervix-confidentiality-identity': context,
  },
  body: `<p>${mei.name} has protected this mail with a password.</p>
    <p><input id="password" type="password" placeholder="Password">
    <a id="bodyLoadConfidentialMail" href="#" _confidentialcontext="${context}">Open</a></p>`,
};

/** Keeps the text that the password opens. */
export function protectText({ records }: Mailbox, { id }: Mail): void {
  const body = `<p>Dear Clara,</p><p>the second round starts at 2.8&nbsp;% for everybody on the quays. Please check the
    list with your team leads by Friday, and don't forward it.</p><p>Mei</p>`;
  // The protected text lives in this record and not in the mail, whose body shows just the form.
  records.write(`confidential:${context}`, { id, password: 'quayside', body, isHtml: true });
}
