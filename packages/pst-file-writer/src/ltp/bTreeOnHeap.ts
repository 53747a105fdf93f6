import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';

const B_TREE_ON_HEAP_TYPE = 0xb5;
export const B_TREE_ON_HEAP_HEADER_BYTE_LENGTH = 8;

/** Encodes the start of a tree of sorted records on a heap; an empty tree has the root id 0. */
export function encodeBTreeOnHeapHeader({
  keyByteLength,
  valueByteLength,
  indexLevels,
  rootHeapId,
}: {
  keyByteLength: number;
  valueByteLength: number;
  indexLevels: number;
  rootHeapId: number;
}): Uint8Array {
  const writer = new LittleEndianBufferWriter(B_TREE_ON_HEAP_HEADER_BYTE_LENGTH);
  writer.writeUint8(B_TREE_ON_HEAP_TYPE);
  writer.writeUint8(keyByteLength);
  writer.writeUint8(valueByteLength);
  writer.writeUint8(indexLevels);
  writer.writeUint32(rootHeapId);
  return writer.finish();
}
