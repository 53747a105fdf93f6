/*
 * Turns a parsed PST message into a row for the mail table in two steps. The first reads the
 * message and yields an in-memory mail whose people are still arrays and whose attachments can
 * still deliver their content. The second needs only that object and turns the nested lists into
 * JSON text. Callers can therefore keep the in-memory mail to save attachment content after its
 * row is written.
 */
import { randomUUID } from 'node:crypto';
import type { EitherResult } from 'corvane-err-utils';
import { attemptRead, type PstMessage } from 'corvane-pst-file-parser';
import type { Person } from 'corvane-spec';
import type { StoredPstAttachment } from '../../storage/schema/pstMailboxSchema.ts';
import type { NewPstMailRow } from '../repository/tables.ts';
import { extractMailAttachments, type ImportAttachment } from './extractMailAttachments.ts';
import { summarize } from './summarize.ts';

type PeopleField = 'toRecipients' | 'ccRecipients' | 'bccRecipients' | 'replyTo';

/**
 * All attachments sit in one list here, told apart by their type, whereas the row splits them into
 * attachments and resources. The people fields are arrays here and JSON text in the row.
 */
export type ImportMailMessage = Omit<NewPstMailRow, PeopleField | 'attachments' | 'resources'> &
  Partial<Record<PeopleField, Person[]>> & { attachments: ImportAttachment[] };

/** Costs are in milliseconds. */
export interface ConversionStats {
  recipient: { count: number; cost: number };
  attachment: { count: number; cost: number; totalSize: number };
}

export function convertPSTMessageToImportMailMessage({
  mail,
  folderId,
}: {
  mail: PstMessage;
  folderId: string;
}): EitherResult<{
  importMailMessage: ImportMailMessage;
  stats: ConversionStats;
  /** Why the mail is incomplete. */
  damage?: Error;
}> {
  return attemptRead(() => {
    const { from, sender, replyTo, body, details } = mail;
    // Two timestamps split the cost. With readings of 10, 14 and 20 ms, the recipients cost 4 and
    // the attachments 6. The latter covers listing them only, because their content is read later.
    const startedAt = performance.now();
    const { to, cc, bcc } = mail.readRecipients();
    const recipientsReadAt = performance.now();
    // Missing values have different fallbacks: most become null, but receivedDateTime becomes an
    // empty string. An empty body or topic also becomes null through `||`. A mail with nothing but
    // inline images gets hasAttachments 0.
    return extractMailAttachments(mail).applyOnOk((attachments) => ({
      damage: mail.damage,
      stats: {
        recipient: {
          count: to.length + cc.length + bcc.length,
          cost: recipientsReadAt - startedAt,
        },
        attachment: {
          count: attachments.length,
          cost: performance.now() - recipientsReadAt,
          totalSize: attachments.reduce((sum, { size }) => sum + size, 0),
        },
      },
      importMailMessage: {
        folderId,
        mailId: randomUUID(),
        internetMessageId: details.internetMessageId || null,
        subject: mail.subject,
        fromEmail: from.email,
        fromName: from.name,
        senderEmail: sender.email,
        senderName: sender.name,
        toRecipients: to,
        ccRecipients: cc,
        bccRecipients: bcc,
        replyTo,
        bodyHtml: body.html || null,
        bodyPlain: body.text || null,
        summary: summarize(body),
        priority: details.importance,
        isRead: details.isRead ? 1 : 0,
        hasAttachments: attachments.some(({ type }) => type === 'attachment') ? 1 : 0,
        messageSize: details.size,
        conversationId: details.conversationId ?? null,
        conversationTopic: details.conversationTopic || null,
        conversationIndex: details.conversationIndex ?? null,
        sentDateTime: details.sentAt?.toISOString() ?? null,
        receivedDateTime: details.receivedAt?.toISOString() ?? '',
        attachments,
      },
    }));
  });
}

/**
 * Copies the fields one by one, so that type and getContent stay out of the JSON. An empty list
 * gives null rather than '[]'.
 */
function toStoredList(attachments: ImportAttachment[]): string | null {
  const stored = attachments.map((attachment): StoredPstAttachment => {
    const { contentId, sequence, fileName, size, mimeType } = attachment;
    const file = { contentId, sequence, fileName, size, mimeType };
    return attachment.kind === 'binary'
      ? { ...file, kind: 'binary' }
      : { ...file, kind: 'webReference', url: attachment.url };
  });
  return stored.length > 0 ? JSON.stringify(stored) : null;
}

export function convertImportMailMessageToStorageMailMessage(
  mail: ImportMailMessage,
): NewPstMailRow {
  // Only a missing list becomes null. An empty array is stored as '[]'.
  const toJson = (people?: Person[]) => (people ? JSON.stringify(people) : null);
  // The spread must come first, so that the JSON strings replace the arrays of the same names. One
  // PDF and two inline images give one entry in attachments and two in resources.
  return {
    ...mail,
    toRecipients: toJson(mail.toRecipients),
    ccRecipients: toJson(mail.ccRecipients),
    bccRecipients: toJson(mail.bccRecipients),
    replyTo: toJson(mail.replyTo),
    attachments: toStoredList(mail.attachments.filter(({ type }) => type === 'attachment')),
    resources: toStoredList(mail.attachments.filter(({ type }) => type === 'inline')),
  };
}
