/*
 * Turns rows of the mail table into the shapes that the page receives, one for lists and a fuller
 * one for a single mail. Columns that hold lists are parsed, and missing values are replaced or
 * left out. For a single mail, attachments and inline images are also given ids and URIs through
 * which their content can be requested later.
 */
import type { PstAttachment, PstMailDetail, PstMailListItem } from 'corvane-core-sdk/pst';
import { type EitherResult, ok } from 'corvane-err-utils';
import { breakLongWords, type Person, toPeople, toPerson } from 'corvane-spec';
import { buildDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import { replaceMailBodyCidSrcToEmbeddedAttachmentUri } from '../../mailConversion/index.ts';
import {
  type PstMailRow,
  parseStoredList,
  type StoredPstAttachment,
} from '../../storage/schema/pstMailboxSchema.ts';
import type { MailListRow } from '../repository/findMailPage.ts';
import { toAttachmentId } from './attachmentIds.ts';

/**
 * Ids leave as strings and flags as booleans; the numeric row id comes back as part of the paging
 * position, where it is turned into a number again.
 */
export function convertStorageMailToMailMessageForMailList(row: MailListRow): PstMailListItem {
  return {
    id: String(row.id),
    mailId: row.mailId,
    folderId: row.folderId,
    subject: row.subject ?? '',
    summary: row.summary,
    sentDateTime: row.sentDateTime ?? '',
    receivedDateTime: row.receivedDateTime,
    from: toPerson({ name: row.fromName, email: row.fromEmail }),
    hasAttachments: row.hasAttachments === 1,
    isRead: row.isRead === 1,
  };
}

export function convertStorageMailToMailDetail(
  row: PstMailRow,
  accountId: string,
): EitherResult<PstMailDetail> {
  const { mailId, bodyHtml } = row;
  // Inline images keep their bare content id, so "3" stays "3", while an ordinary attachment with
  // the same value becomes "<3>". The two can't be mixed up when the content is read.
  const resourceList = parseStoredList<StoredPstAttachment>(row.resources).map(
    ({ contentId, fileName }) => ({
      contentId,
      attachmentId: toAttachmentId(contentId, 'inline'),
      attachmentName: fileName,
    }),
  );

  function toAttachment(stored: StoredPstAttachment): PstAttachment {
    const { contentId, fileName, size, mimeType } = stored;
    const file = { fileName, size, mimeType };
    // A web reference points to a file kept elsewhere, so it gets its stored address and no
    // download URI.
    if (stored.kind === 'webReference') return { ...file, kind: stored.kind, url: stored.url };
    const attachmentId = toAttachmentId(contentId, 'attachment');
    // The reference names the account as well, because a mail id is looked up within one mailbox's
    // database.
    const reference = { accountId, mailId, attachmentId, name: fileName };
    return { ...file, kind: stored.kind, uri: buildDownloadAttachmentSchemeUri(reference) };
  }

  const images = { resourceList, accountId, mailId };
  // A missing or empty HTML body becomes undefined rather than an empty document, and the plain
  // text is passed on beside it.
  return ok({
    mailId,
    folderId: row.folderId,
    subject: breakLongWords(row.subject ?? ''),
    from: toPerson({ name: row.fromName, email: row.fromEmail }),
    sender: toPerson({ name: row.senderName, email: row.senderEmail }),
    toRecipients: toPeople(parseStoredList<Person>(row.toRecipients)),
    ccRecipients: toPeople(parseStoredList<Person>(row.ccRecipients)),
    bccRecipients: toPeople(parseStoredList<Person>(row.bccRecipients)),
    replyTo: toPeople(parseStoredList<Person>(row.replyTo)),
    sentDateTime: row.sentDateTime ?? undefined,
    body: {
      bodyHtml: bodyHtml
        ? replaceMailBodyCidSrcToEmbeddedAttachmentUri({ ...images, body: bodyHtml })
        : undefined,
      bodyText: row.bodyPlain ?? undefined,
    },
    attachments: parseStoredList<StoredPstAttachment>(row.attachments).map(toAttachment),
  });
}
