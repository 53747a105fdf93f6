/*
 * Builds the property list of the message store and encodes it as a property context. The input is
 * checked first: a record key of exactly 16 bytes and three folder node ids of fitting types. The
 * key then goes into the store's own record key and into the entry id of each folder, so these
 * must come from the same key to match. Failures travel back as error results with a reason, and
 * the first one ends the work.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { type PropertyRecord, property } from '../ltp/property.ts';
import { type EncodedObject, encodeUnicodePropertyContext } from '../ltp/propertyContext.ts';
import { PST_PROPERTY_ID as id } from '../ltp/propertyId.ts';
import { isNodeId } from '../ndb/identifiers.ts';
import { UNICODE_EMPTY_PST } from './emptyPst.ts';

export const STORE_RECORD_KEY_BYTE_LENGTH = 16;
/** The folders whose entry ids the store lists. */
const VALID_FOLDERS = 0x89;
/**
 * The type is the remainder of a node id divided by 32, so 0x8062 is a normal folder (2) and
 * 0x8043 a search folder (3).
 */
const FOLDER_NODE_TYPE = { normal: 2, search: 3 };

/** What the file as a whole is called, and the key that ties entry ids to it. */
export interface PstStore {
  displayName: string;
  /**
   * Must be exactly 16 bytes long; the encoder copies it before use.
   */
  recordKey: Uint8Array;
}

export interface MessageStoreInput extends PstStore {
  /** The root folder by default. */
  ipmSubTreeFolderNodeId?: number;
  deletedItemsFolderNodeId: number;
  /**
   * May be a normal or a search folder, whereas the other two must be normal ones.
   */
  finderFolderNodeId: number;
}

/** Encodes the node by which mail programs know the file and find its main folders. */
export function encodeUnicodeOutlookCompatibleMessageStore(
  input: MessageStoreInput,
): EitherResult<EncodedObject> {
  const validated = validateMessageStoreInput(input);
  if (validated.isErr()) return validated;
  const required = requiredMessageStoreProperties(validated.value);
  if (required.isErr()) return required;
  const { recordKey } = validated.value;
  return encodeUnicodePropertyContext([
    ...required.value,
    property.binary(id.replVersionHistory, encodeVersionHistory(recordKey)),
    property.integer32(id.replFlags, 0),
    property.integer32(id.validFolderMask, VALID_FOLDERS),
    // Mail programs give every store these four; what they mean is not published.
    property.boolean(0x6633, true),
    property.integer32(0x66fa, 0xe0011),
    property.integer32(0x66fc, 0x18b83a),
    property.integer32(0x67ff, 0),
  ]);
}

function validateMessageStoreInput(
  input: MessageStoreInput,
): EitherResult<Required<MessageStoreInput>> {
  const recordKey = requireRecordKey(input.recordKey);
  if (recordKey.isErr()) return recordKey;
  const { ipmSubTreeFolderNodeId = UNICODE_EMPTY_PST.nodeIds.rootFolder } = input;
  const { normal, search } = FOLDER_NODE_TYPE;
  // All three checks run, but only the first failure in this order is reported, so a mail store
  // with two bad ids names the earlier one.
  const failure = [
    requireFolderNodeId(ipmSubTreeFolderNodeId, [normal], 'IPM SubTree Folder NID'),
    requireFolderNodeId(input.deletedItemsFolderNodeId, [normal], 'Deleted Items Folder NID'),
    requireFolderNodeId(input.finderFolderNodeId, [normal, search], 'Finder Folder NID'),
  ].find((checked) => checked.isErr());
  return failure ?? ok({ ...input, ipmSubTreeFolderNodeId, recordKey: recordKey.value });
}

function requiredMessageStoreProperties({
  recordKey,
  displayName,
  ...folders
}: Required<MessageStoreInput>): EitherResult<PropertyRecord[]> {
  const properties = [
    property.binary(id.recordKey, recordKey),
    property.unicode(id.displayName, displayName),
  ];
  for (const [propertyId, nodeId] of [
    [id.ipmSubTreeEntryId, folders.ipmSubTreeFolderNodeId],
    [id.ipmWastebasketEntryId, folders.deletedItemsFolderNodeId],
    [id.finderEntryId, folders.finderFolderNodeId],
  ] as const) {
    // The key has passed its check by now; the result is still tested because encodePstEntryId can
    // also be called from elsewhere and validates for itself.
    const entryId = encodePstEntryId(recordKey, nodeId);
    if (entryId.isErr()) return entryId;
    properties.push(property.binary(propertyId, entryId.value));
  }
  return ok(properties);
}

/** The id by which an object of the file is known outside of it. */
export function encodePstEntryId(recordKey: Uint8Array, nodeId: number): EitherResult<Uint8Array> {
  const key = requireRecordKey(recordKey);
  if (key.isErr()) return key;
  if (!isNodeId(nodeId)) return invalid('PST EntryID NID must be a non-null unsigned 32-bit value');
  // 24 bytes: four of zero flags, the 16 of the record key and four for the node id. The key sits
  // between the two numbers, so the order of the writes is the format.
  const writer = new LittleEndianBufferWriter(24);
  writer.writeUint32(0);
  writer.writeBytes(key.value);
  writer.writeUint32(nodeId);
  return ok(writer.finish());
}

function requireRecordKey(candidate: Uint8Array): EitherResult<Uint8Array> {
  // Hands out a copy, so a caller that changes its array afterwards does not alter the checked
  // key.
  return candidate.length === STORE_RECORD_KEY_BYTE_LENGTH
    ? ok(Uint8Array.from(candidate))
    : invalid('PST Message Store Record Key must contain exactly 16 bytes');
}

function requireFolderNodeId(
  candidate: number,
  allowedNodeTypes: readonly number[],
  label: string,
): EitherResult<number> {
  // The range needs its own test: 2 ** 32 + 2 leaves the remainder 2 and would pass as a normal
  // folder by type alone.
  if (isNodeId(candidate) && allowedNodeTypes.includes(candidate % 32)) return ok(candidate);
  const types = allowedNodeTypes.map((type) => `0x${type.toString(16).padStart(2, '0')}`);
  return invalid(`${label} must be a non-null unsigned 32-bit NID of type ${types.join(' or ')}`);
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_MESSAGE_STORE', reason);
}

/** One version, under a key that differs from the store's in its first byte. */
function encodeVersionHistory(recordKey: Uint8Array): Uint8Array {
  const replicaKey = Uint8Array.from(recordKey);
  // The addition wraps within one byte: 0x00 becomes 0x01 and 0xff becomes 0x00, so the first byte
  // differs for every key. The change is made on the copy, since the caller's key must stay as it
  // is.
  replicaKey[0] = ((recordKey[0] ?? 0) + 1) % 256;
  const writer = new LittleEndianBufferWriter(24);
  writer.writeUint32(1);
  writer.writeBytes(replicaKey);
  writer.writeUint32(1);
  return writer.finish();
}
