import { randomUUID } from 'node:crypto';
import { domainOf } from '../mailbox/domainOf.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Mail, NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ComposedMail } from './composedMail.ts';
import { type TakenAttachment, takeAttachments } from './takeAttachments.ts';

/** Writes a composed mail into the drafts, in place of the draft that it continues. */
export function saveDraft(
  mailbox: Mailbox,
  composed: ComposedMail,
): { draft: Mail; attachments: TakenAttachment[] } {
  const attachments = takeAttachments(mailbox, composed);
  const mail = toNewMail(mailbox, composed, attachments);
  const old = composed.mailId === undefined ? undefined : mailbox.mails.find(composed.mailId);
  const isDraft = old?.folderId === SystemFolder.Drafts;
  const draft = isDraft ? mailbox.mails.replace(old, mail) : mailbox.mails.add(mail);
  return { draft, attachments };
}

/** The composed mail as it lies in the drafts. */
export function toNewMail(
  mailbox: Mailbox,
  composed: ComposedMail,
  attachments: TakenAttachment[],
): NewMail {
  const { from, to, cc, bcc, subject, body, calendar, highPriority, separatedSend } = composed;
  const { repliedMailId, forwardedMailId } = composed;
  const original = mailbox.mails.find(repliedMailId ?? forwardedMailId ?? '');
  return {
    ...{ from, to, cc, bcc, subject, body, calendar, highPriority, separatedSend },
    folderId: SystemFolder.Drafts,
    date: Date.now(),
    isRead: true,
    isHtml: composed.html,
    asksForReceipt: composed.requireReceipt,
    messageId: `<${randomUUID()}@${domainOf(from.email)}>`,
    sessionId: original?.sessionId,
    attachments: attachments.map(({ clientId: _, ...attachment }) => attachment),
    headers: {
      ...composed.extendHeaders,
      ...(repliedMailId && { 'x-tervix-replied-mail': repliedMailId }),
      ...(forwardedMailId && { 'x-tervix-forwarded-mail': forwardedMailId }),
    },
  };
}
