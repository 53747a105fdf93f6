/*
 * Lists, for each kind of table, its columns as pairs of property id and type. The lists are built
 * once when the module loads, by spreading the result of one helper call after another into a flat
 * array, so all importers share the same arrays. Their order follows the calls, which group
 * columns by type and not by id. `satisfies` checks every list against the column type and still
 * keeps the exact table names known to the compiler, so a misspelt name fails to compile.
 */
import type { PstPropertyType } from './property.ts';
import { PST_PROPERTY_ID as id } from './propertyId.ts';
import type { TableColumn } from './tableLayout.ts';

/**
 * Gives every listed id the same type, in argument order. The attachment table, for example, gets
 * three `integer32` columns from its first call and one `unicode` column from its second, four in
 * all. Splitting one type over several calls only keeps lines short: the five `integer32` columns
 * of `hierarchy` come from two calls and end up side by side.
 */
const columns = (type: PstPropertyType, ...propertyIds: number[]): TableColumn[] =>
  propertyIds.map((propertyId) => ({ propertyId, type }));

/** The columns that each kind of table must have. */
export const EMPTY_PST_TABLE_COLUMNS = {
  hierarchy: [
    ...columns('integer32', id.replFlags, id.contentCount, id.contentUnreadCount),
    ...columns('integer32', id.pstHiddenCount, id.pstHiddenUnread),
    ...columns('integer64', id.replChangeNumber),
    ...columns('unicode', id.displayName, id.containerClass),
    ...columns('binary', id.replItemId, id.replVersionHistory),
    ...columns('boolean', id.subfolders),
  ],
  contents: [
    ...columns('integer32', id.importance, id.sensitivity, id.messageFlags, id.messageSize),
    ...columns('integer32', id.messageStatus, id.replFlags, id.itemTemporaryFlags),
    ...columns('integer32', id.secureSubmitFlags),
    ...columns('integer64', id.replChangeNumber),
    ...columns('unicode', id.messageClass, id.subject, id.sentRepresentingName),
    ...columns('unicode', id.conversationTopic, id.displayCc, id.displayTo),
    ...columns('binary', id.conversationIndex, id.replItemId, id.replVersionHistory),
    ...columns('binary', id.replCopiedFromVersionHistory, id.replCopiedFromItemId),
    ...columns('time', id.clientSubmitTime, id.messageDeliveryTime, id.lastModificationTime),
    ...columns('boolean', id.messageToMe, id.messageCcMe),
  ],
  associatedContents: [
    ...columns('integer32', id.messageFlags, id.messageStatus),
    ...columns('integer32', id.viewDescriptorFlags, id.viewDescriptorVersion),
    ...columns('unicode', id.messageClass, id.reportName, id.conversationTopic, id.displayName),
    ...columns('unicode', id.offlineAddressBookName, id.formComposeCommand, id.viewDescriptorName),
    ...columns('binary', id.viewDescriptorLinkTo, id.viewDescriptorViewFolder),
    ...columns('boolean', id.sendRecallReport),
    ...columns('multipleInteger32', id.offlineAddressBookTruncatedProperties),
  ],
  searchContents: [
    ...columns('integer32', id.importance, id.sensitivity, id.messageFlags, id.messageSize),
    ...columns('integer32', id.messageStatus, id.ltpParentNodeId),
    ...columns('unicode', id.messageClass, id.subject, id.sentRepresentingName),
    ...columns('unicode', id.displayCc, id.displayTo, id.parentDisplay),
    ...columns('time', id.clientSubmitTime, id.messageDeliveryTime, id.lastModificationTime),
    ...columns('boolean', id.messageToMe, id.messageCcMe, id.exchangeRemoteHeader),
  ],
  attachment: [
    ...columns('integer32', id.attachSize, id.attachMethod, id.renderingPosition),
    ...columns('unicode', id.attachFilename),
  ],
  recipient: [
    ...columns('integer32', id.recipientType, id.objectType, id.displayType),
    ...columns('unicode', id.displayName, id.addressType, id.emailAddress, id.displayName7Bit),
    ...columns('binary', id.recordKey, id.entryId, id.searchKey),
    ...columns('boolean', id.responsibility, id.sendRichInfo),
  ],
} satisfies Record<string, TableColumn[]>;
