/*
 * Turns a storable mail into a node for the file and a row for the contents table. Recipients and
 * attachments are encoded first, each as subnodes, and the first failure is returned. The
 * properties of the mail are then gathered in one list, which feeds both the node and the row, so
 * the two can't disagree. The size comes last in that list because it sums up all that stands
 * before it, plus the attachments.
 */
import type { EitherResult } from 'corvane-err-utils';
import { encodeText } from '../ltp/encodeText.ts';
import { type PropertyRecord, property } from '../ltp/property.ts';
import { encodeUnicodePropertyContext } from '../ltp/propertyContext.ts';
import { PST_PROPERTY_ID as id } from '../ltp/propertyId.ts';
import { toStorableLine } from '../ltp/pstString.ts';
import { encodePstTable, type TableRow } from '../ltp/tableContext.ts';
import type { NdbNode } from '../ndb/incrementalNdbWriter.ts';
import type { Subnode } from '../ndb/subnodeTreeWriter.ts';
import { createConversationIndex } from './conversationIndex.ts';
import {
  createMailboxIdentityProperties,
  getMailboxDisplayName,
  type MailboxIdentity,
} from './mailboxIdentity.ts';
import { getPropertiesByteLength, toSizeProperty } from './propertyByteLength.ts';
import { encodeReplyRecipients } from './replyRecipients.ts';
import type { StorableMessage } from './storableMessage.ts';
import { encodeSubject } from './subject.ts';
import { PST_TABLE_LAYOUT } from './tableLayouts.ts';
import { encodeUnicodeAttachments, pstAttachmentObjectSize } from './unicodeAttachment.ts';

const MESSAGE_RECIPIENT_TABLE_NODE_ID = 0x692;
const RECIPIENT_TYPE = { to: 1, cc: 2, bcc: 3 } as const;
const IMPORTANCE = { low: 0, normal: 1, high: 2 } as const;
/**
 * Runs beside IMPORTANCE but is centred on zero, so one setting gives two different numbers:
 * "high" is 2 there and 1 here.
 */
const PRIORITY = { low: -1, normal: 0, high: 1 } as const;
const NORMAL_SENSITIVITY = 0;
/**
 * Both flags are single bits, so they can be joined: a read mail with attachments has 0x11.
 */
const MESSAGE_FLAG_READ = 0x01;
const MESSAGE_FLAG_HAS_ATTACH = 0x10;
const NATIVE_BODY = { plainText: 1, html: 3 } as const;
const UTF8_CODEPAGE = 65001;
const MAPI_MAILUSER = 6;
const DT_MAILUSER = 0;

/**
 * An id left out here is a property left out of the mail: these two sets have no record key.
 */
const FROM_PROPERTY_IDS = {
  displayName: id.sentRepresentingName,
  addressType: id.sentRepresentingAddressType,
  emailAddress: id.sentRepresentingEmailAddress,
  entryId: id.sentRepresentingEntryId,
  searchKey: id.sentRepresentingSearchKey,
  smtpAddress: id.sentRepresentingSmtpAddress,
};
const SENDER_PROPERTY_IDS = {
  displayName: id.senderName,
  addressType: id.senderAddressType,
  emailAddress: id.senderEmailAddress,
  entryId: id.senderEntryId,
  searchKey: id.senderSearchKey,
  smtpAddress: id.senderSmtpAddress,
};
/**
 * Recipients get a record key, which holds the same bytes as the entry id, but neither a search
 * key nor a separate SMTP address.
 */
const RECIPIENT_PROPERTY_IDS = {
  displayName: id.displayName,
  addressType: id.addressType,
  emailAddress: id.emailAddress,
  entryId: id.entryId,
  recordKey: id.recordKey,
};

/** A mail in the form that the file keeps: its node, and its row in the folder's contents table. */
export interface EncodedMessage {
  node: NdbNode;
  row: TableRow;
}

/** Encodes a mail of a folder; its attachments stay sources that are read while it is written. */
export function encodeUnicodeMessage({
  message,
  nodeId,
  parentNodeId,
  storeKey,
}: {
  message: StorableMessage;
  nodeId: number;
  parentNodeId: number;
  storeKey: Uint8Array;
}): EitherResult<EncodedMessage> {
  const recipients = encodeRecipientTable(message);
  if (recipients.isErr()) return recipients;
  const attachments = encodeUnicodeAttachments(message.attachments);
  if (attachments.isErr()) return attachments;
  const properties = describeMessage(message, nodeId, storeKey);
  const encoded = encodeUnicodePropertyContext(properties);
  // Encoding the properties can yield subnodes of its own, and these must be kept beside the
  // recipient table and the attachments, or the values in them would be lost.
  return encoded.applyOnOk(({ data, subnodes }) => ({
    node: {
      nodeId,
      parentNodeId,
      data,
      subnodes: [recipients.value, ...attachments.value, ...subnodes],
    },
    row: { rowId: nodeId, properties },
  }));
}

function describeMessage(
  message: StorableMessage,
  nodeId: number,
  storeKey: Uint8Array,
): PropertyRecord[] {
  const { stored, topic } = encodeSubject(message.subject);
  const { createdAt, sentAt, receivedAt, internetMessageId, replyTo } = message;
  // Depends on both the node id and the store key, so mails created at the same moment still
  // differ. The search key below is the same value without its first six bytes, which come from
  // the time.
  const conversationIndex = createConversationIndex({ createdAt, nodeId }, storeKey);
  const hasAttachments = message.attachments.length > 0;
  const flags =
    (message.isRead ? MESSAGE_FLAG_READ : 0) | (hasAttachments ? MESSAGE_FLAG_HAS_ATTACH : 0);

  const properties = [
    property.unicode(id.messageClass, 'IPM.Note'),
    property.unicode(id.subject, stored),
    property.unicode(id.conversationTopic, topic),
    property.binary(id.conversationIndex, conversationIndex),
    property.binary(id.searchKey, conversationIndex.subarray(6)),
    property.integer32(id.importance, IMPORTANCE[message.importance]),
    property.integer32(id.priority, PRIORITY[message.importance]),
    property.integer32(id.sensitivity, NORMAL_SENSITIVITY),
    property.integer32(id.messageFlags, flags),
    property.integer32(id.messageStatus, 0),
    property.boolean(id.hasAttachments, hasAttachments),
    property.time(id.creationTime, createdAt),
    property.time(id.lastModificationTime, createdAt),
    property.unicode(id.displayTo, listNames(message.to)),
    property.unicode(id.displayCc, listNames(message.cc)),
    property.unicode(id.displayBcc, listNames(message.bcc)),
    ...createMailboxIdentityProperties(message.from, FROM_PROPERTY_IDS),
    ...createMailboxIdentityProperties(message.sender, SENDER_PROPERTY_IDS),
    ...describeBodies(message),
  ];
  // Images inside the text are no attachments to a reader: no paper clip for them.
  if (hasAttachments && message.attachments.every(({ kind }) => kind === 'inline-image')) {
    properties.push(property.boolean(id.smartNoAttach, true));
  }
  // Compared with undefined because a file time of 0n is falsy and would otherwise be dropped.
  if (sentAt !== undefined) properties.push(property.time(id.clientSubmitTime, sentAt));
  if (receivedAt !== undefined) properties.push(property.time(id.messageDeliveryTime, receivedAt));
  if (internetMessageId) properties.push(property.unicode(id.internetMessageId, internetMessageId));
  // Names and entries are written together from the same list, so they keep the same order.
  if (replyTo.length > 0) {
    properties.push(
      property.unicode(id.replyRecipientNames, listNames(replyTo)),
      property.binary(id.replyRecipientEntries, encodeReplyRecipients(replyTo)),
    );
  }
  const attachmentsByteLength = message.attachments.reduce(
    (sum, attachment) => sum + pstAttachmentObjectSize(attachment),
    0,
  );
  // Every property except the size itself must be in the list by now. Each attachment fits a
  // signed 32-bit number, but their sum may not: two of 1,500,000,000 bytes are stored as
  // 2,147,483,647.
  const size = toSizeProperty(getPropertiesByteLength(properties) + attachmentsByteLength);
  properties.push(property.integer32(id.messageSize, size));
  return properties;
}

function describeBodies({ textBody, htmlBody }: StorableMessage): PropertyRecord[] {
  const properties: PropertyRecord[] = [];
  if (textBody) properties.push(property.unicode(id.body, textBody));
  // The code page has to match the encoding used for the bytes, so the two must change together.
  if (htmlBody) {
    properties.push(
      property.binary(id.html, encodeText(htmlBody, 'utf8')),
      property.integer32(id.internetCodepage, UTF8_CODEPAGE),
    );
  }
  // HTML wins when both bodies are present; a mail with neither is marked as plain text.
  const nativeBody = htmlBody ? NATIVE_BODY.html : NATIVE_BODY.plainText;
  properties.push(property.integer32(id.nativeBody, nativeBody));
  return properties;
}

function encodeRecipientTable(message: StorableMessage): EitherResult<Subnode> {
  // Numbering runs on across the roles, after they are joined: two in "to" and one in "cc" get the
  // rows 1, 2 and 3. Restarting it for each role would give duplicate row ids.
  const rows = (['to', 'cc', 'bcc'] as const)
    .flatMap((role) => message[role].map((mailbox) => ({ role, mailbox })))
    .map(({ role, mailbox }, index) => ({
      // Repair tools take row 0 for the start of the index.
      rowId: index + 1,
      properties: [
        property.integer32(id.recipientType, RECIPIENT_TYPE[role]),
        ...createMailboxIdentityProperties(mailbox, RECIPIENT_PROPERTY_IDS),
        property.integer32(id.objectType, MAPI_MAILUSER),
        property.integer32(id.displayType, DT_MAILUSER),
        property.boolean(id.responsibility, true),
        property.boolean(id.sendRichInfo, false),
      ],
    }));
  // Made even when there are no recipients, unlike the attachment table, which is then left out.
  const table = encodePstTable(PST_TABLE_LAYOUT.recipient, rows);
  return table.applyOnOk((object) => ({ nodeId: MESSAGE_RECIPIENT_TABLE_NODE_ID, ...object }));
}

function listNames(mailboxes: readonly MailboxIdentity[]): string {
  // Someone without a name appears by address, as in "Ann; b@c". The joined text is made storable
  // once more, since it can be far longer than the single names that were already fitted.
  return toStorableLine(mailboxes.map(getMailboxDisplayName).join('; '));
}
