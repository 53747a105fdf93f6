/*
 * Builds the records that the web mail client shows: folders, tags, rows of mail and conversation
 * lists, and the full mail. The detail of a mail extends its list row, so a change to the row
 * shows up in both. Small helpers decide which attachments are listed, whether a mail is the
 * user's own and how its sending went; other wire formats reuse some of them.
 */
import { CorvaneMailSendStatus, MailReplyForwardStatus, MailSendStatus } from 'corvane-interface';
import { personToProfile } from 'corvane-spec';
import { encode } from 'html-entities';
import type { CountedFolder } from '../mailbox/FolderStore.ts';
import { FolderType, SystemFolder } from '../mailbox/folders.ts';
import type { Mail, MailAttachment } from '../mailbox/Mail.ts';
import type { CountedTag } from '../mailbox/TagStore.ts';

export function toNavigationFolder(folder: CountedFolder) {
  const { id, name, parentId, position, total, unread, type, pop } = folder;
  // A folder is either custom or a system folder. Notifications are on for custom folders and the
  // inbox, so of the system folders only the inbox has them.
  const isCustom = type === FolderType.CustomMailFolder;
  return {
    id,
    name,
    parentId,
    total,
    unread,
    order: position,
    system: !isCustom,
    pop: pop === 1,
    notify: isCustom || type === FolderType.Inbox,
  };
}

/**
 * The numeric position is replaced by a sort order in text form; the tag's other fields pass
 * through.
 */
export function toNavigationTag({ position, ...tag }: CountedTag) {
  return {
    ...tag,
    system: false,
    pop: false,
    beebox: false,
    sortOrder: `${position}`,
    aiTagType: tag.ai ? 'CUSTOMIZED' : undefined,
    aiTagInitialized: tag.ai,
  };
}

/** One row of a mail list. */
export function toMailListItem(mail: Mail) {
  const { mailId, sessionId, folderId, isRead, tagIds, from, to, subject, date } = mail;
  // The summary is HTML-encoded here, the subject isn't. Large attachments are kept apart from the
  // ordinary ones, so either kind sets the attachment mark. In the extra info, the computed fields
  // come after the mail's headers and win over headers of the same name.
  return {
    mailId,
    sessionId,
    folderId,
    subject,
    id: `${mail.id}`,
    read: isRead,
    tagList: tagIds,
    status: toReplyForwardStatus(mail),
    from: personToProfile(from),
    to: to.map(personToProfile),
    encSummary: encode(mail.summary),
    timestamp: date,
    hasAttach: listedAttachments(mail).length > 0 || mail.bigAttachments !== undefined,
    highPriority: mail.highPriority ?? false,
    sendStatus: toSendStatus(mail),
    calendar: mail.calendar && { method: mail.calendar.method },
    confidentialityForSave: mail.confidentiality,
    extData: mail.extData,
    clientExtraInfo: {
      ...mail.headers,
      sentByMe: isOwn(mail),
      avatarRcp: personToProfile(from),
    },
  };
}

/** A mail with everything that a reader shows. */
export function toMailDetail(mail: Mail, body: string, owner: string) {
  // Users aren't asked to send a receipt for a mail in their own sent or drafts folder. The plain
  // request is still reported in requireReceipt.
  const asksForReceipt = mail.asksForReceipt && !isOwn(mail);
  return {
    ...toMailListItem(mail),
    owner,
    sender: mail.sender && personToProfile(mail.sender),
    replyto: mail.replyTo?.map(personToProfile),
    cc: mail.cc.map(personToProfile),
    bcc: mail.bcc.map(personToProfile),
    separatedSend: mail.separatedSend,
    messageId: mail.messageId,
    html: mail.isHtml,
    body: withPictureAddresses(body, mail, owner),
    attachList: listedAttachments(mail).map((file) => toAttachmentEntry(file, mail, owner)),
    bigAttachList: mail.bigAttachments,
    requireReceipt: mail.asksForReceipt,
    calendar: mail.calendar,
    receipt: asksForReceipt ? { to: personToProfile(mail.from) } : undefined,
  };
}

const discardedFolderIds: readonly string[] = [SystemFolder.Deleted, SystemFolder.Spam];

/** What was deleted from a conversation, or is spam, counts in its own folder only. */
export const withoutDiscarded = (mails: Mail[], listedFolderId: string | undefined): Mail[] =>
  mails.filter(
    ({ folderId }) => folderId === listedFolderId || !discardedFolderIds.includes(folderId),
  );

/** One row of a conversation list, from the conversation's mails, newest first. */
export function toSessionListItem(sessionId: string, all: Mail[], listedFolderId?: string) {
  // Two lists are in play: the filtered one feeds most of the row, while the subject and the
  // counts per folder use all mails. With mails in the inbox, sent and spam, a row for the inbox
  // has a total of 2, but three folders are counted.
  const mails = withoutDiscarded(all, listedFolderId);
  // Undefined if all mails were discarded; hence the fallbacks below for summary and timestamp.
  const [latest] = mails;
  // One entry for each address, in the order of first appearance; a later, older mail replaces the
  // profile.
  const senders = new Map(mails.map(({ from }) => [from.email, personToProfile(from)]));
  const everyFolderCount: Record<string, number> = {};
  for (const { folderId } of all) {
    everyFolderCount[folderId] = (everyFolderCount[folderId] ?? 0) + 1;
  }
  return {
    id: sessionId,
    subject: all.at(-1)?.subject ?? '',
    encSummary: encode(latest?.summary ?? ''),
    timestamp: latest?.date ?? 0,
    totalCount: mails.length,
    tagList: [...new Set(mails.flatMap(({ tagIds }) => tagIds))].sort(),
    from: [...senders.values()],
    read: mails.every(({ isRead }) => isRead),
    highPriority: mails.some(({ highPriority }) => highPriority),
    status: toReplyForwardStatus(latest),
    hasAttach: mails.some((mail) => listedAttachments(mail).length > 0),
    calendarMethod: latest?.calendar?.method,
    session: true as const,
    everyFolderCount,
    clientExtraInfo: { avatarRcp: latest && personToProfile(latest.from) },
  };
}

/** An attachment of a mail in the mailbox. */
export function toAttachmentEntry(file: MailAttachment, mail: Pick<Mail, 'mailId'>, owner: string) {
  const { id: attachmentId, name: fileName, size, contentId = '' } = file;
  // Shared by the entry as its location: the attachment is addressed through its mail and the
  // owner's mailbox.
  const place = { objectId: mail.mailId, objectType: 'mail', owner };
  return { ...place, attachmentId, fileName, size, contentId, tempUrl: '' };
}

/** The files that stand below the body; pictures in the body are not among them. */
export function listedAttachments({ attachments }: Mail): MailAttachment[] {
  return attachments.filter(({ contentId }) => contentId === undefined);
}

/**
 * Ownership is judged by the folder alone, not by the sender's address.
 */
function isOwn({ folderId }: Mail): boolean {
  return folderId === SystemFolder.Sent || folderId === SystemFolder.Drafts;
}

/**
 * A reply outranks a forward; a missing mail, as in an emptied conversation, counts as neither.
 */
function toReplyForwardStatus(mail?: Mail): MailReplyForwardStatus {
  if (mail?.isReplied) return MailReplyForwardStatus.Replied;
  return mail?.isForwarded ? MailReplyForwardStatus.Forwarded : MailReplyForwardStatus.None;
}

/** How the sending went as a whole; nothing for mail that was not sent. */
export function toSendStatus({ deliveries }: Mail): MailSendStatus | undefined {
  if (!deliveries) return undefined;
  const { Rejected, MailGroupRejected } = CorvaneMailSendStatus;
  // Only these two statuses count as refused. Of three deliveries, one refused gives a partial
  // success and three a failure; any other status counts towards success.
  const refused = deliveries.filter(
    ({ status }) => status === Rejected || status === MailGroupRejected,
  ).length;
  if (refused === 0) return MailSendStatus.SendSuccess;
  return refused < deliveries.length ? MailSendStatus.SendPartial : MailSendStatus.SendFail;
}

/**
 * Pictures in the body refer to attachments as "cid:" plus a content id, which a browser can't
 * load. Each such reference becomes a download address with the mail, file and owner in its query.
 * The address is HTML-encoded because it lands in markup, where "&" has to be written as an
 * entity.
 */
function withPictureAddresses(body: string, mail: Mail, owner: string): string {
  return mail.attachments.reduce((text, { id, name, contentId }) => {
    if (contentId === undefined) return text;
    const query = new URLSearchParams({ n: name, et: 'normal', m: mail.mailId, f: id, e: owner });
    return text.replaceAll(`cid:${contentId}`, encode(`/attachment/downloadex?${query}`));
  }, body);
}
