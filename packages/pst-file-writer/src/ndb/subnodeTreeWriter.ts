/*
 * Stores the subnodes of a node from the inside out: the data of each subnode, then the tree of
 * its own subnodes, and last the blocks that list them all. The order is forced, because an entry
 * holds block ids that are known only once those blocks have gone through the writer.
 * `writeSubnodeTree` and `writeSubnode` call each other for nested subnodes and share one block
 * writer. The first failure ends the whole tree.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import type { BlockWriter } from './blockWriter.ts';
import { type NodeData, writeDataTree } from './dataTreeWriter.ts';
import { groupsOf } from './groupsOf.ts';
import {
  encodeUnicodeSubnodeIntermediateBlock,
  encodeUnicodeSubnodeLeafBlock,
  MAX_UNICODE_SUBNODE_LEAF_ENTRY_COUNT,
  MAX_UNICODE_SUBNODE_TREE_ENTRY_COUNT,
  SUBNODE_BLOCK_HEADER_BYTE_LENGTH,
  type SubnodeIntermediateEntry,
  type SubnodeLeafEntry,
  UNICODE_SUBNODE_INTERMEDIATE_ENTRY_BYTE_LENGTH,
  UNICODE_SUBNODE_LEAF_ENTRY_BYTE_LENGTH,
} from './subnodeBlock.ts';

/** A node that exists only inside another one; its id is unique there. */
export interface Subnode {
  nodeId: number;
  data: NodeData;
  subnodes?: readonly Subnode[] | undefined;
}

/** Writes the subnodes of a node, theirs included, and returns the id under which it finds them. */
export async function writeSubnodeTree(
  writer: BlockWriter,
  subnodes: readonly Subnode[],
): Promise<EitherResult<bigint>> {
  if (subnodes.length > MAX_UNICODE_SUBNODE_TREE_ENTRY_COUNT) {
    return invalid(`A PST node can own at most ${MAX_UNICODE_SUBNODE_TREE_ENTRY_COUNT} subnodes`);
  }
  // The block encoders demand increasing ids, so a copy is sorted and the caller's list stays as
  // it was. Equal ids are then neighbours, which is why the next check looks back only one
  // position.
  const sorted = subnodes.toSorted((a, b) => a.nodeId - b.nodeId);
  if (sorted.some(({ nodeId }, position) => nodeId === sorted[position - 1]?.nodeId)) {
    return invalid('Unicode subnode NIDs must be unique within their node');
  }

  const entries: SubnodeLeafEntry[] = [];
  for (const subnode of sorted) {
    const entry = await writeSubnode(writer, subnode);
    if (entry.isErr()) return entry;
    entries.push(entry.value);
  }

  // 700 subnodes become groups of 340, 340 and 20, so three leaf blocks under one intermediate
  // block.
  const leafBlocks: SubnodeIntermediateEntry[] = [];
  for (const group of groupsOf(entries, MAX_UNICODE_SUBNODE_LEAF_ENTRY_COUNT)) {
    const leafBlock = writer.writeInternalBlock(
      blockByteLength(group.length, UNICODE_SUBNODE_LEAF_ENTRY_BYTE_LENGTH),
      (place) => encodeUnicodeSubnodeLeafBlock({ ...place, entries: group }),
    );
    if (leafBlock.isErr()) return leafBlock;
    leafBlocks.push({ nodeId: group[0]?.nodeId ?? 0, childBlockId: leafBlock.value });
  }
  // A single leaf block, enough for up to 340 subnodes, is the root itself and needs no block
  // above it.
  const [onlyBlock] = leafBlocks;
  if (onlyBlock && leafBlocks.length === 1) return ok(onlyBlock.childBlockId);
  return writer.writeInternalBlock(
    blockByteLength(leafBlocks.length, UNICODE_SUBNODE_INTERMEDIATE_ENTRY_BYTE_LENGTH),
    (place) => encodeUnicodeSubnodeIntermediateBlock({ ...place, entries: leafBlocks }),
  );
}

async function writeSubnode(
  writer: BlockWriter,
  { nodeId, data, subnodes = [] }: Subnode,
): Promise<EitherResult<SubnodeLeafEntry>> {
  const dataBlockId = await writeDataTree(writer, data);
  if (dataBlockId.isErr()) return dataBlockId;
  // An empty list must not reach `writeSubnodeTree`, which would ask for an intermediate block
  // with 0 entries.
  if (subnodes.length === 0) return ok({ nodeId, dataBlockId: dataBlockId.value });
  const subnodeBlockId = await writeSubnodeTree(writer, subnodes);
  return subnodeBlockId.applyOnOk((id) => ({
    nodeId,
    dataBlockId: dataBlockId.value,
    subnodeBlockId: id,
  }));
}

/**
 * Has to match the length that the encoder gives its buffer: 20 leaf entries make 8 + 20 × 24 =
 * 488 bytes.
 */
function blockByteLength(entryCount: number, entryByteLength: number): number {
  return SUBNODE_BLOCK_HEADER_BYTE_LENGTH + entryCount * entryByteLength;
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_NDB_SUBNODE_TREE', reason);
}
