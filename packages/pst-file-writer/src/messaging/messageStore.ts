import type { EitherResult } from 'corvane-err-utils';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { property } from '../ltp/property.ts';
import { type EncodedObject, encodeUnicodePropertyContext } from '../ltp/propertyContext.ts';
import { PST_PROPERTY_ID as id } from '../ltp/propertyId.ts';
import { UNICODE_EMPTY_PST } from './emptyPst.ts';

export const STORE_RECORD_KEY_BYTE_LENGTH = 16;
/** The folders whose entry ids the store lists. */
const VALID_FOLDERS = 0x89;

/** What the file as a whole is called, and the key that ties entry ids to it. */
export interface PstStore {
  displayName: string;
  recordKey: Uint8Array;
}

/** Encodes the node by which mail programs know the file and find its main folders. */
export function encodeUnicodeOutlookCompatibleMessageStore({
  displayName,
  recordKey,
}: PstStore): EitherResult<EncodedObject> {
  const { ipmSubTree, deletedItems, searchRoot } = UNICODE_EMPTY_PST.nodeIds;
  return encodeUnicodePropertyContext([
    property.binary(id.recordKey, recordKey),
    property.unicode(id.displayName, displayName),
    property.binary(id.ipmSubTreeEntryId, encodePstEntryId(recordKey, ipmSubTree)),
    property.binary(id.ipmWastebasketEntryId, encodePstEntryId(recordKey, deletedItems)),
    property.binary(id.finderEntryId, encodePstEntryId(recordKey, searchRoot)),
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

/** The id by which an object of the file is known outside of it. */
export function encodePstEntryId(recordKey: Uint8Array, nodeId: number): Uint8Array {
  const writer = new LittleEndianBufferWriter(24);
  writer.writeUint32(0);
  writer.writeBytes(recordKey);
  writer.writeUint32(nodeId);
  return writer.finish();
}

/** One version, under a key that differs from the store's in its first byte. */
function encodeVersionHistory(recordKey: Uint8Array): Uint8Array {
  const replicaKey = Uint8Array.from(recordKey);
  replicaKey[0] = ((recordKey[0] ?? 0) + 1) % 256;
  const writer = new LittleEndianBufferWriter(24);
  writer.writeUint32(1);
  writer.writeBytes(replicaKey);
  writer.writeUint32(1);
  return writer.finish();
}
