/*
 * Turns a node's data into stored blocks and yields one block id that leads to all of it. Leaves
 * are written first, or taken over if they were written before; lists of leaves follow, and a root
 * above the lists is added if one list is not enough. Children come before parents because a list
 * needs the ids that writing its children returned. The first failure ends the work and is passed
 * on.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { type AttachmentSource, consumeSource } from './attachmentSource.ts';
import { MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH } from './block.ts';
import type { BlockWriter, DataTreeReference } from './blockWriter.ts';
import {
  DATA_TREE_BLOCK_HEADER_BYTE_LENGTH,
  encodeUnicodeDataTreeBlock,
  MAX_UNICODE_DATA_TREE_BLOCK_ENTRY_COUNT,
  UNICODE_BID_BYTE_LENGTH,
} from './dataTreeBlock.ts';
import { groupsOf } from './groupsOf.ts';

/** A node's data: bytes, a source that is read while it is written, or blocks written before. */
export type NodeData = Uint8Array | AttachmentSource | { blocks: readonly DataTreeReference[] };

/** Writes a node's data and returns the id under which the node finds it. */
export async function writeDataTree(
  writer: BlockWriter,
  data: NodeData,
): Promise<EitherResult<bigint>> {
  const leaves = await writeLeaves(writer, data);
  if (leaves.isErr()) return leaves;
  const [first] = leaves.value;
  if (!first) {
    return pstWriterError(
      'PST_WRITER_INVALID_NDB_DATA_TREE',
      'Referenced PST Data Trees must not be empty',
    );
  }
  // A single leaf needs no list: 8176 bytes cost one block, while 8177 cost three, two leaves and
  // their list.
  if (leaves.value.length === 1) return ok(first.blockId);

  const branches: DataTreeReference[] = [];
  // A list has room for (8176 - 8) / 8 = 1021 ids, so 9,000,000 bytes make 1101 leaves, two lists
  // and a root.
  for (const group of groupsOf(leaves.value, MAX_UNICODE_DATA_TREE_BLOCK_ENTRY_COUNT)) {
    const branch = writeInternalDataTreeBlock(writer, group, 1);
    if (branch.isErr()) return branch;
    branches.push(branch.value);
  }
  const [onlyBranch] = branches;
  if (onlyBranch && branches.length === 1) return ok(onlyBranch.blockId);
  const root = writeInternalDataTreeBlock(writer, branches, 2);
  return root.applyOnOk(({ blockId }) => blockId);
}

async function writeLeaves(
  writer: BlockWriter,
  data: NodeData,
): Promise<EitherResult<readonly DataTreeReference[]>> {
  if ('blocks' in data) return ok(data.blocks);
  const leaves: DataTreeReference[] = [];
  const writeLeaf = (piece: Uint8Array) => {
    const leaf = writer.writeExternalBlock(piece);
    if (leaf.isErr()) return leaf;
    leaves.push(leaf.value);
    return writer.catchUp();
  };
  if (data instanceof Uint8Array) {
    // Empty bytes skip this loop and leave no leaves, which the caller refuses.
    for (let start = 0; start < data.length; start += MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH) {
      const leaf = await writeLeaf(
        data.subarray(start, start + MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH),
      );
      if (leaf.isErr()) return leaf;
    }
    return ok(leaves);
  }
  const consumed = await consumeSource(data, MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH, writeLeaf);
  return consumed.isErr() ? consumed : ok(leaves);
}

function writeInternalDataTreeBlock(
  writer: BlockWriter,
  children: readonly DataTreeReference[],
  level: 1 | 2,
): EitherResult<DataTreeReference> {
  // On level 2 the children are lists whose `byteLength` is the data below them, so the sum counts
  // the node's data and not the bytes of the lists.
  const totalDataByteLength = children.reduce((sum, { byteLength }) => sum + byteLength, 0);
  const rawByteLength =
    DATA_TREE_BLOCK_HEADER_BYTE_LENGTH + UNICODE_BID_BYTE_LENGTH * children.length;
  const childBlockIds = children.map(({ blockId }) => blockId);
  const written = writer.writeInternalBlock(rawByteLength, (place) =>
    encodeUnicodeDataTreeBlock({ ...place, childBlockIds, level, totalDataByteLength }),
  );
  return written.applyOnOk((blockId) => ({ blockId, byteLength: totalDataByteLength }));
}
