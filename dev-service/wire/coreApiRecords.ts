/*
 * Converts folders, tags and mails of the mailbox into the records of the core API. The items for
 * folders and tags carry the change action that the caller passes in, while a mail is written as a
 * whole. Tags, attachments and the send status go through the helpers for web mail first, so both
 * wire formats follow the same rules.
 */
import type { Person } from 'corvane-spec';
import type { ChangeAction } from '../mailbox/ChangeLog.ts';
import type { CountedFolder, Folder } from '../mailbox/FolderStore.ts';
import type { Mail, MailAttachment } from '../mailbox/Mail.ts';
import type { CountedTag } from '../mailbox/TagStore.ts';
import { SystemTag } from '../mailbox/TagStore.ts';
import { toCoreCalendar } from './coreApiCalendar.ts';
import { listedAttachments, toNavigationTag, toSendStatus } from './webMailRecords.ts';

/** A folder in the folder list's synchronisation. */
export function toFolderItem({ id, position, ...folder }: CountedFolder, action: ChangeAction) {
  // The store keeps this flag as a number, and the item carries a boolean: only 1 becomes true.
  const { pop, ...fields } = folder;
  return { ...fields, folderId: id, order: position, pop: pop === 1, action };
}

/** A removed folder; clients look for it by its id and type. */
export function toRemovedFolderItem(id: string, type: Folder['type'], action: ChangeAction) {
  return { folderId: id, type, action };
}

/** A tag in the tag list's synchronisation. */
export function toTagItem(tag: CountedTag, action: ChangeAction) {
  // Starts from the web mail form and renames its two counters; the system flag is taken out so
  // that the spread doesn't pass it on.
  const { total, unread, system: _system, ...fields } = toNavigationTag(tag);
  return { ...fields, mailTotal: total, mailUnread: unread, action };
}

/** A mail as the core API writes it; lists go without a body. */
export function toCoreMail(mail: Mail, body?: string) {
  const listed = listedAttachments(mail);
  // What isn't listed has a content id, so it is a picture in the body. The comparison is by
  // identity, which works because filtering keeps the same attachment objects.
  const resources = mail.attachments.filter((file) => !listed.includes(file));
  // The body goes into one of two fields, depending on whether the mail is HTML; without a body
  // both stay undefined. The flag is the first follow-up or complete tag in the mail's own order,
  // or an empty string if it has neither. Empty attachment lists become undefined rather than
  // empty arrays, and the receipt list exists only if the mail asks for a receipt.
  return {
    itemId: mail.mailId,
    folderId: mail.folderId,
    mailfrom: (mail.sender ?? mail.from).email,
    from: toCoreRecipient(mail.from),
    sender: mail.sender && toCoreRecipient(mail.sender),
    to: mail.to.map(toCoreRecipient),
    cc: mail.cc.map(toCoreRecipient),
    bcc: mail.bcc.map(toCoreRecipient),
    replyTos: mail.replyTo?.map(toCoreRecipient),
    subject: mail.subject,
    summary: mail.summary,
    bodyHTML: mail.isHtml ? body : undefined,
    bodyPlain: mail.isHtml ? undefined : body,
    html: mail.isHtml,
    read: mail.isRead,
    messageId: mail.messageId,
    sessionId: mail.sessionId,
    forwarded: mail.isForwarded,
    replied: mail.isReplied,
    priority: mail.highPriority ? 1 : 0,
    date: mail.date,
    tags: mail.tagIds,
    flag: mail.tagIds.find((id) => id === SystemTag.FollowUp || id === SystemTag.Complete) ?? '',
    extendHeaders: mail.headers ?? {},
    extData: {
      ...mail.extData,
      stableId: `${mail.id}`,
      ...(mail.asksForReceipt && { receipt_list: [toCoreRecipient(mail.from)] }),
    },
    attachList: listed.length > 0 ? listed.map(toCoreAttachment) : undefined,
    resourceList: resources.length > 0 ? resources.map(toCoreAttachment) : undefined,
    bigAttachList: mail.bigAttachments,
    confidentialityForSave: mail.confidentiality,
    confidentialOwner: mail.confidentialCopy?.owner,
    confidentialOwnerMailId: mail.confidentialCopy?.mailId,
    separatedSend: mail.separatedSend,
    calendar: mail.calendar && toCoreCalendar(mail.calendar),
    sentStatus: toSendStatus(mail)?.toString(),
  };
}

function toCoreRecipient({ name, email }: Person) {
  return { alias: name, address: email };
}

/**
 * Copies named fields only, so the id of the stored file doesn't reach the client.
 */
function toCoreAttachment({ id, name, size, contentId, extHeaders = {} }: MailAttachment) {
  return { id, name, size, contentId, extHeaders };
}
