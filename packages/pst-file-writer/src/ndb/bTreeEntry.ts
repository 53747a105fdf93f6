/*
 * Turns the fields of tree entries into little-endian records of fixed length: one layout for
 * pages above the leaves and a leaf layout for each of the two trees. The encoders check their
 * fields first and return an error result instead of bytes when a check fails. In all three
 * layouts the key comes first and takes 64 bits, so the code that builds the upper levels can read
 * it without knowing which layout it has.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH, NDB_BLOCK_ALIGNMENT } from './block.ts';
import { isBlockId, isInternalBlockId, isNodeId, isUint64 } from './identifiers.ts';
import { NDB_PAGE_BYTE_LENGTH } from './page.ts';

export const BLOCK_B_TREE_LEAF_ENTRY_BYTE_LENGTH = 24;
export const NODE_B_TREE_LEAF_ENTRY_BYTE_LENGTH = 32;
export const B_TREE_INTERMEDIATE_ENTRY_BYTE_LENGTH = 24;

/** Encodes what a page above the leaves knows of a child page: its lowest key, id and place. */
export function encodeUnicodeBTreeIntermediateEntry({
  childFileOffset,
  childPageId,
  key,
}: {
  childFileOffset: bigint;
  childPageId: bigint;
  key: bigint;
}): EitherResult<Uint8Array> {
  if (key < 1n || !isUint64(key)) {
    return invalid('Unicode BTENTRY key must be a non-null unsigned 64-bit value');
  }
  // BlockWriter's ids start at 4, step by 4 and at most gain the bit of value 2, so they are even;
  // odd page ids can therefore never collide with them.
  if (childPageId < 1n || childPageId % 2n === 0n || !isUint64(childPageId)) {
    return invalid('Unicode BTENTRY child page BID must be a positive odd value');
  }
  if (childFileOffset < 0n || childFileOffset % BigInt(NDB_PAGE_BYTE_LENGTH) !== 0n) {
    return invalid('Unicode BTENTRY child page offset must be 512-byte aligned');
  }
  const writer = new LittleEndianBufferWriter(B_TREE_INTERMEDIATE_ENTRY_BYTE_LENGTH);
  writer.writeUint64(key);
  writer.writeUint64(childPageId);
  writer.writeUint64(childFileOffset);
  return ok(writer.finish());
}

/** Encodes where a block stands, how many bytes it stores and how often it is referred to. */
export function encodeUnicodeBlockBTreeLeafEntry({
  blockId,
  dataByteLength,
  fileOffset,
  referenceCount,
}: {
  blockId: bigint;
  dataByteLength: number;
  fileOffset: bigint;
  referenceCount: number;
}): EitherResult<Uint8Array> {
  if (!isBlockId(blockId)) {
    return invalid('BBTENTRY BID must be a non-null Unicode BID with reserved bit zero');
  }
  // The trailer is not counted here: 8176 stored bytes plus its 16 make 8192, the largest place
  // the allocator gives out.
  if (dataByteLength < 1 || dataByteLength > MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH) {
    return invalid('BBTENTRY cb is outside the Unicode block data range');
  }
  if (fileOffset % BigInt(NDB_BLOCK_ALIGNMENT) !== 0n) {
    return invalid('BBTENTRY IB must be 64-byte aligned');
  }
  if (referenceCount < 1 || referenceCount > 0xffff) {
    return invalid('BBTENTRY cRef must fit an unsigned 16-bit reference count');
  }
  const writer = new LittleEndianBufferWriter(BLOCK_B_TREE_LEAF_ENTRY_BYTE_LENGTH);
  writer.writeUint64(blockId);
  writer.writeUint64(fileOffset);
  writer.writeUint16(dataByteLength);
  // The fields end at 8 + 8 + 2 + 2 = 20 of the 24 bytes. The record must still have its full
  // length, since encodeUnicodeBTreePage refuses an entry of any other size.
  writer.writeUint16(referenceCount);
  return ok(writer.finish());
}

/** Encodes which blocks hold the data and the subnodes of a node, and which node is its parent. */
export function encodeUnicodeNodeBTreeLeafEntry({
  dataBlockId,
  nodeId,
  parentNodeId,
  subnodeBlockId,
}: {
  dataBlockId: bigint;
  nodeId: number;
  parentNodeId?: number | undefined;
  subnodeBlockId?: bigint | undefined;
}): EitherResult<Uint8Array> {
  // A node without data passes 0n explicitly, while a missing subnode tree or parent is left
  // undefined and becomes 0 when written below.
  if (dataBlockId !== 0n && !isBlockId(dataBlockId)) {
    return invalid('NBTENTRY bidData must be NID_NULL or a Unicode BID with reserved bit zero');
  }
  if (!isNodeId(nodeId)) return invalid('NBTENTRY nid must be a non-null unsigned 32-bit NID');
  if (parentNodeId !== undefined && !isNodeId(parentNodeId)) {
    return invalid('NBTENTRY nidParent must be a non-null unsigned 32-bit NID');
  }
  if (subnodeBlockId !== undefined && !isInternalBlockId(subnodeBlockId)) {
    return invalid('NBTENTRY bidSub must be a non-null internal Unicode BID');
  }
  const writer = new LittleEndianBufferWriter(NODE_B_TREE_LEAF_ENTRY_BYTE_LENGTH);
  // The id has 32 bits but is widened to 64, because the tree writer reads the first eight bytes
  // of an entry as its key.
  writer.writeUint64(BigInt(nodeId));
  writer.writeUint64(dataBlockId);
  writer.writeUint64(subnodeBlockId ?? 0n);
  writer.writeUint32(parentNodeId ?? 0);
  return ok(writer.finish());
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_NDB_B_TREE', reason);
}
