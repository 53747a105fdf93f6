/*
 * Builds a mail in which a colleague asks to share a mailbox, with a link back to the service at
 * the given origin.
 */
import { SystemFolder } from '../../mailbox/folders.ts';
import { clara, jonas, postmaster } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

/** The service's own mail with a button that the client carries out itself. */
export function delegation(origin: string): SampleMail {
  const query = new URLSearchParams({ applyId: jonas.email, action: 'agreed' });
  // The ampersand must be escaped inside an HTML attribute. A string pattern replaces the first
  // match only, which is enough for two parameters; a third would need `replaceAll`.
  const link = `${origin}/corvane/internalLinks/operateDelegate?${query}`.replace('&', '&amp;');
  return {
    folderId: SystemFolder.Inbox,
    from: postmaster,
    to: [clara],
    subject: `${jonas.name} wants to share a mailbox with you`,
    hoursAgo: 30,
    body: `<p>Hello ${clara.name},</p>
      <p>${jonas.name} (${jonas.email}) asks you to look after his mailbox while he is away.</p>
      <p><a id="delegateConfirmationAccept" href="${link}">Accept</a></p>
      <p>If you did not expect this, you can leave the mail unanswered.</p>`,
  };
}
