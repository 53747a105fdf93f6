/*
 * Encodes the two kinds of block that form the index of a node's subnodes: leaf blocks that list
 * subnodes, and the block above that lists leaf blocks. Both encoders take the same path: they
 * check the place and the entry count, then the entries, and only then fill a buffer and have it
 * framed for its place. Bad input comes back as an error Result. Entry sizes and maximum counts
 * are exported so that a caller can split its entries and compute a block's length before asking
 * for the encoding.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { pstWriterError } from '../binary/pstWriterError.ts';
import {
  type BlockPlace,
  frameBlock,
  MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH,
  NDB_BLOCK_ALIGNMENT,
} from './block.ts';
import { isBlockId, isInternalBlockId, isNodeId } from './identifiers.ts';

const SUBNODE_BLOCK_TYPE = 2;
export const SUBNODE_BLOCK_HEADER_BYTE_LENGTH = 8;
export const UNICODE_SUBNODE_LEAF_ENTRY_BYTE_LENGTH = 24;
export const UNICODE_SUBNODE_INTERMEDIATE_ENTRY_BYTE_LENGTH = 16;
const ENTRY_AREA_BYTE_LENGTH =
  MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH - SUBNODE_BLOCK_HEADER_BYTE_LENGTH;
/**
 * Rounded down because an entry is not split between blocks: 340 entries of 24 bytes take 8,160
 * bytes, and the rest of the area is too short for another.
 */
export const MAX_UNICODE_SUBNODE_LEAF_ENTRY_COUNT = Math.floor(
  ENTRY_AREA_BYTE_LENGTH / UNICODE_SUBNODE_LEAF_ENTRY_BYTE_LENGTH,
);
export const MAX_UNICODE_SUBNODE_INTERMEDIATE_ENTRY_COUNT = Math.floor(
  ENTRY_AREA_BYTE_LENGTH / UNICODE_SUBNODE_INTERMEDIATE_ENTRY_BYTE_LENGTH,
);
/** The most subnodes that one node can own. */
export const MAX_UNICODE_SUBNODE_TREE_ENTRY_COUNT =
  MAX_UNICODE_SUBNODE_LEAF_ENTRY_COUNT * MAX_UNICODE_SUBNODE_INTERMEDIATE_ENTRY_COUNT;

export interface SubnodeLeafEntry {
  nodeId: number;
  dataBlockId: bigint;
  /**
   * Left out when the subnode has no subnodes of its own; the entry then stores 0.
   */
  subnodeBlockId?: bigint | undefined;
}

export interface SubnodeIntermediateEntry {
  nodeId: number;
  childBlockId: bigint;
}

/** Encodes the block that tells where the data of up to 340 subnodes stands. */
export function encodeUnicodeSubnodeLeafBlock({
  entries,
  ...place
}: BlockPlace & { entries: readonly SubnodeLeafEntry[] }): EitherResult<Uint8Array> {
  const maximum = MAX_UNICODE_SUBNODE_LEAF_ENTRY_COUNT;
  const fault = blockFault('SLBLOCK', place, entries.length, maximum);
  if (fault) return invalid(fault);

  // Starting at 0 and demanding a larger id each time catches null, unsorted and repeated ids in
  // one pass: 33, 65, 65 fails at the third entry.
  let previous = 0;
  for (const { nodeId, dataBlockId, subnodeBlockId } of entries) {
    if (!isNodeId(nodeId) || nodeId <= previous) return invalid(orderFault('SLBLOCK'));
    if (!isBlockId(dataBlockId)) {
      return invalid('Unicode SLENTRY bidData must be a non-null Unicode BID');
    }
    // Stricter than the check of the data id, because a subnode tree begins with an internal
    // block.
    if (subnodeBlockId !== undefined && !isInternalBlockId(subnodeBlockId)) {
      return invalid('Unicode SLENTRY bidSub must be a non-null internal Unicode BID');
    }
    previous = nodeId;
  }

  const writer = startBlock(0, entries.length, UNICODE_SUBNODE_LEAF_ENTRY_BYTE_LENGTH);
  for (const { nodeId, dataBlockId, subnodeBlockId = 0n } of entries) {
    // The 32-bit id is widened to 8 bytes, so that an entry is three fields of 8 bytes, 24 in all.
    writer.writeUint64(BigInt(nodeId));
    writer.writeUint64(dataBlockId);
    writer.writeUint64(subnodeBlockId);
  }
  return ok(frameBlock(writer.finish(), place));
}

/** Encodes the block above up to 510 leaf blocks, each under its lowest subnode id. */
export function encodeUnicodeSubnodeIntermediateBlock({
  entries,
  ...place
}: BlockPlace & { entries: readonly SubnodeIntermediateEntry[] }): EitherResult<Uint8Array> {
  const maximum = MAX_UNICODE_SUBNODE_INTERMEDIATE_ENTRY_COUNT;
  const fault = blockFault('SIBLOCK', place, entries.length, maximum);
  if (fault) return invalid(fault);

  let previous = 0;
  for (const { nodeId, childBlockId } of entries) {
    if (!isNodeId(nodeId) || nodeId <= previous) return invalid(orderFault('SIBLOCK'));
    if (!isInternalBlockId(childBlockId)) {
      return invalid('Unicode SIENTRY BID must identify an internal SLBLOCK');
    }
    previous = nodeId;
  }

  const writer = startBlock(1, entries.length, UNICODE_SUBNODE_INTERMEDIATE_ENTRY_BYTE_LENGTH);
  for (const { nodeId, childBlockId } of entries) {
    writer.writeUint64(BigInt(nodeId));
    writer.writeUint64(childBlockId);
  }
  return ok(frameBlock(writer.finish(), place));
}

type SubnodeBlockKind = 'SLBLOCK' | 'SIBLOCK';

/**
 * Returns the first reason why a block cannot be encoded, or undefined. A block without entries is
 * a fault as well.
 */
function blockFault(
  kind: SubnodeBlockKind,
  { blockId, fileOffset }: BlockPlace,
  count: number,
  maximum: number,
): string | undefined {
  if (!isInternalBlockId(blockId)) return `Unicode ${kind} BID must set only the internal BID bit`;
  if (fileOffset % BigInt(NDB_BLOCK_ALIGNMENT) !== 0n) {
    return `Unicode ${kind} offset must be 64-byte aligned`;
  }
  if (count < 1 || count > maximum) return `Unicode ${kind} must contain 1 to ${maximum} entries`;
  return undefined;
}

function orderFault(kind: SubnodeBlockKind): string {
  return `Unicode ${kind} NIDs must be non-null, unique and strictly increasing`;
}

/**
 * Sizes the buffer exactly and fills the header, so the caller must add `count` entries of the
 * given length: three leaf entries make 8 + 3 × 24 = 80 bytes.
 */
function startBlock(level: 0 | 1, count: number, entryByteLength: number) {
  const writer = new LittleEndianBufferWriter(
    SUBNODE_BLOCK_HEADER_BYTE_LENGTH + count * entryByteLength,
  );
  writer.writeUint8(SUBNODE_BLOCK_TYPE);
  // Both kinds share one type byte; the level tells them apart, 0 for a leaf block and 1 for the
  // block above.
  writer.writeUint8(level);
  writer.writeUint16(count);
  // Fills the header up to its 8 bytes: 1 + 1 + 2 + 4.
  writer.writeUint32(0);
  return writer;
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_NDB_SUBNODE_TREE', reason);
}
