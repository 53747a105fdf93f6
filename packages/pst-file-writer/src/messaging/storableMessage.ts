/*
 * Turns a mail as callers give it into one with no optional gaps, ready for the encoders. Times
 * out of range and unfit attachments are refused with an error, while texts are repaired. Absent
 * texts become empty strings, absent lists empty arrays, and dates become bigint file times. The
 * checks come first, so the conversion at the end has no failure of its own to report.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { toStorableLine, toStorableText } from '../ltp/pstString.ts';
import { isStorableTime, toFileTime } from './fileTime.ts';
import type { MailboxIdentity } from './mailboxIdentity.ts';
import type { PstAttachment, PstMailbox, PstMessage } from './pstMessage.ts';
import { snapshotPstAttachments } from './snapshotPstAttachments.ts';
import { MAXIMUM_SUBJECT_LENGTH } from './subject.ts';

/** A copy of a mail in which everything can be stored as it is. */
export interface StorableMessage {
  subject: string;
  textBody: string;
  htmlBody: string;
  attachments: readonly PstAttachment[];
  from: MailboxIdentity;
  sender: MailboxIdentity;
  to: readonly MailboxIdentity[];
  cc: readonly MailboxIdentity[];
  bcc: readonly MailboxIdentity[];
  replyTo: readonly MailboxIdentity[];
  internetMessageId: string;
  /**
   * Stays undefined when the mail has no such time; createdAt below always has a value.
   */
  sentAt: bigint | undefined;
  receivedAt: bigint | undefined;
  createdAt: bigint;
  isRead: boolean;
  importance: 'low' | 'normal' | 'high';
}

/**
 * Prepares a mail for storage. Mail from the outside holds odd texts, so these are fixed rather
 * than refused: NULs go, half characters become U+FFFD, and names end where a list can't hold more.
 */
export function toStorableMessage(
  message: PstMessage,
  writtenAt: Date,
): EitherResult<StorableMessage> {
  const { textBody = '', htmlBody = '', sentAt, receivedAt } = message;
  // Must precede the calls of toFileTime below, which convert these same dates.
  for (const time of [sentAt, receivedAt]) {
    if (time && !isStorableTime(time)) {
      return pstWriterError(
        'PST_WRITER_INVALID_MESSAGE',
        'Message time is outside the range of PST files',
      );
    }
  }
  // File names are repaired before the snapshot, which would refuse one that can't be encoded.
  // MIME types and content ids are not repaired, so a bad one there fails the mail.
  const attachments = snapshotPstAttachments({
    attachments: message.attachments.map(withStorableFilename),
    htmlBody,
  });
  if (attachments.isErr()) return attachments;

  // Kept in a variable because it also serves as the sender when the mail names none.
  const from = toIdentity(message.from);
  return ok({
    subject: toStorableLine(message.subject, MAXIMUM_SUBJECT_LENGTH),
    textBody: toStorableText(textBody),
    htmlBody: toStorableText(htmlBody),
    attachments: attachments.value,
    from,
    sender: message.sender ? toIdentity(message.sender) : from,
    to: toIdentities(message.to),
    cc: toIdentities(message.cc),
    bcc: toIdentities(message.bcc),
    replyTo: toIdentities(message.replyTo),
    internetMessageId: toStorableLine(message.internetMessageId ?? ''),
    sentAt: sentAt && toFileTime(sentAt),
    receivedAt: receivedAt && toFileTime(receivedAt),
    createdAt: toFileTime(receivedAt ?? sentAt ?? writtenAt),
    isRead: message.isRead ?? false,
    importance: message.importance ?? 'normal',
  });
}

function withStorableFilename(attachment: PstAttachment): PstAttachment {
  const { filename } = attachment;
  // An absent name stays absent rather than becoming empty, and the caller's attachment is not
  // changed.
  return filename === undefined
    ? attachment
    : { ...attachment, filename: toStorableLine(filename) };
}

function toIdentities(mailboxes: readonly PstMailbox[] = []): MailboxIdentity[] {
  return mailboxes.map(toIdentity);
}

/**
 * A missing mailbox yields two empty texts, for which createMailboxIdentityProperties writes no
 * properties at all.
 */
function toIdentity({ name = '', emailAddress }: PstMailbox = { emailAddress: '' }) {
  return { name: toStorableLine(name), emailAddress: toStorableLine(emailAddress) };
}
