/*
 * Turns a composed mail into a stored draft. Saving finds the draft that the compose continues,
 * builds the new mail, replaces the old draft or adds one, and then remembers the result for the
 * next save. Building comes before writing, so a mail refused for a missing file or drive item
 * leaves the old draft in place.
 */
import { randomUUID } from 'node:crypto';
import { domainOf } from 'corvane-spec';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Mail, NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { checkBigAttachments } from './bigAttachments.ts';
import type { ComposedMail } from './composedMail.ts';
import { findContinuedDraft, rememberSave } from './composeKeys.ts';
import { type TakenAttachment, takeAttachments } from './takeAttachments.ts';

/** Writes a composed mail into the drafts, in place of the draft that it continues. */
export function saveDraft(
  mailbox: Mailbox,
  composed: ComposedMail,
): { draft: Mail; attachments: TakenAttachment[] } {
  // Throws if this compose has been sent already, so a late save can't bring its draft back.
  const old = findContinuedDraft(mailbox, composed);
  const { mail, attachments } = toNewMail(mailbox, composed, old);
  const draft = old ? mailbox.mails.replace(old, mail) : mailbox.mails.add(mail);
  // Has to follow the write, as it records the id and mail id of the draft that the write
  // returned.
  rememberSave(mailbox, composed, draft);
  return { draft, attachments };
}

/** The composed mail as it is stored in the drafts. */
export function toNewMail(
  mailbox: Mailbox,
  composed: ComposedMail,
  draft: Mail | undefined,
): { mail: NewMail; attachments: TakenAttachment[] } {
  // The draft's id lets files that are already in it keep their ids. The returned `body` must be
  // the one stored, since its embedded images may now point to the attachments by `cid:`.
  const { body, attachments } = takeAttachments(mailbox, composed, draft?.id);
  checkBigAttachments(mailbox, composed.bigAttachList);
  const { from, replyTo, to, cc, bcc, subject, calendar, highPriority, separatedSend } = composed;
  const { repliedMailId, forwardedMailId, confidentiality } = composed;
  // A reply wins over a forward. If the original isn't found, the mail is stored without a
  // `sessionId`.
  const original = mailbox.mails.findMoved(repliedMailId ?? forwardedMailId ?? '');
  // The headers set here follow `extendHeaders` and so win over it. An empty `mailMergeFileId`
  // still marks a merge, as only undefined leaves the mark out. A password alone also sets
  // `passwordProtected`, but `confidentiality` keeps just that flag and not the password.
  const mail: NewMail = {
    from,
    replyTo,
    to,
    cc,
    bcc,
    subject,
    body,
    calendar,
    highPriority,
    separatedSend,
    extData: describeForClients(composed),
    folderId: SystemFolder.Drafts,
    date: Date.now(),
    isRead: true,
    isHtml: composed.html,
    asksForReceipt: composed.requireReceipt,
    messageId: `<${randomUUID()}@${domainOf(from.email)}>`,
    sessionId: original?.sessionId,
    attachments: attachments.map(({ clientId: _, ...attachment }) => attachment),
    bigAttachments: composed.bigAttachList.length > 0 ? composed.bigAttachList : undefined,
    confidentiality: confidentiality && {
      confidentialMode: true,
      operationForbidden: confidentiality.operationForbidden,
      expiresInDays: confidentiality.expiresInDays,
      passwordProtected: confidentiality.passwordProtected || Boolean(confidentiality.password),
    },
    headers: {
      ...composed.extendHeaders,
      ...(repliedMailId && { 'x-tervix-replied-mail': repliedMailId }),
      ...(forwardedMailId && { 'x-tervix-forwarded-mail': forwardedMailId }),
      ...(composed.mailMergeFileId !== undefined && { 'x-tervix-mail-merge': '1' }),
    },
  };
  return { mail, attachments };
}

/** Clients show this outcome as the service's own, so they can't send it along. */
const smimeCheck = 'x-tervix-smime-check';

/**
 * Adds the check only to a signed mail. Without encryption `decryptedStatus` is undefined, and
 * `JSON.stringify` leaves it out, so only `signStatus` and `signer` remain.
 */
function describeForClients({ extData = {}, smimeConfig, from }: ComposedMail) {
  const { [smimeCheck]: _, ...described } = extData;
  if (!smimeConfig?.signatureEnabled) return described;
  const decryptedStatus = smimeConfig.encryptEnabled ? 'success' : undefined;
  const check = { signStatus: 'valid', signer: from, decryptedStatus };
  return { ...described, [smimeCheck]: JSON.stringify(check) };
}
