import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';

const DESCRIPTOR_BYTE_LENGTH = 20;
const SEARCH_UPDATE_TYPE_FOLDER_ADD = 5;

/** Encodes the notices by which mail programs learn of folders that their search has yet to read. */
export function encodeUnicodeOutlookSearchManagementQueue(
  folders: readonly { parentNodeId: number; nodeId: number }[],
): Uint8Array {
  const writer = new LittleEndianBufferWriter(folders.length * DESCRIPTOR_BYTE_LENGTH);
  for (const { parentNodeId, nodeId } of folders) {
    writer.writeUint16(0);
    writer.writeUint16(SEARCH_UPDATE_TYPE_FOLDER_ADD);
    writer.writeUint32(parentNodeId);
    writer.writeUint32(nodeId);
    writer.writeUint64(0n);
  }
  return writer.finish();
}
