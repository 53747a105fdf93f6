import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { UNICODE_NDB_ALLOCATION } from './allocationLayout.ts';
import { type AttachmentSource, consumeSource } from './attachmentSource.ts';
import { BlockWriter, type DataTreeReference } from './blockWriter.ts';
import {
  encodeUnicodeNodeBTreeLeafEntry,
  NODE_B_TREE_LEAF_ENTRY_BYTE_LENGTH,
} from './bTreeEntry.ts';
import { type SortedEntries, writeBTree } from './bTreeWriter.ts';
import type { PstCryptMethod } from './dataBlock.ts';
import { type NodeData, writeDataTree } from './dataTreeWriter.ts';
import { FileSpace } from './fileSpace.ts';
import { encodeUnicodePstHeader, INITIAL_NODE_INDEX_BY_TYPE } from './header.ts';
import { isNodeId } from './identifiers.ts';
import { PackedRecords } from './packedRecords.ts';
import type { RandomAccessSink } from './randomAccessSink.ts';
import { type Subnode, writeSubnodeTree } from './subnodeTreeWriter.ts';

const HEADER_OFFSET = 0;
const BLOCK_B_TREE_ROOT = { fileOffset: UNICODE_NDB_ALLOCATION.blockBTreeRootOffset, pageId: 1n };
const NODE_B_TREE_ROOT = { fileOffset: UNICODE_NDB_ALLOCATION.nodeBTreeRootOffset, pageId: 3n };
const FIRST_FREE_PAGE_ID = 5n;
/** Page ids stay odd. */
const PAGE_ID_STEP = 2n;
const NODE_TYPE_BIT_LENGTH = 5;
const NODE_TYPE_MASK = 0x1f;
const NOT_WRITTEN = -1;

/** A node of the file: what it stores, and the nodes that exist only inside it. */
export interface NdbNode {
  nodeId: number;
  parentNodeId?: number | undefined;
  data?: NodeData | undefined;
  subnodes?: readonly Subnode[] | undefined;
}

/**
 * Writes the nodes of a new file one after another; their bytes go to the sink as they come. The
 * header goes last: until `finalize` has succeeded, no program takes the file for a finished one.
 */
export class IncrementalNdbWriter {
  readonly #space: FileSpace;
  readonly #blocks: BlockWriter;
  readonly #cryptMethod: PstCryptMethod;
  readonly #uniqueValue: number;
  readonly #nbtRecords = new PackedRecords(NODE_B_TREE_LEAF_ENTRY_BYTE_LENGTH);
  /** Each id that was ever accepted, with the place of its record in `#nbtRecords`. */
  readonly #nodeIds = new Map<number, number>();
  readonly #nodeIndexByType = [...INITIAL_NODE_INDEX_BY_TYPE];
  #nextPageId = FIRST_FREE_PAGE_ID;
  #finalized = false;

  constructor(
    sink: RandomAccessSink,
    { cryptMethod, uniqueValue }: { cryptMethod: PstCryptMethod; uniqueValue: number },
  ) {
    this.#space = new FileSpace(sink);
    this.#blocks = new BlockWriter(this.#space, cryptMethod);
    this.#cryptMethod = cryptMethod;
    this.#uniqueValue = uniqueValue;
  }

  /** Writes a node with its data and subnodes. */
  async writeNode({
    nodeId,
    parentNodeId,
    data,
    subnodes = [],
  }: NdbNode): Promise<EitherResult<unknown>> {
    if (this.#finalized) return alreadyFinalized();
    if (this.#nodeIds.has(nodeId)) return invalid('Unicode top-level NIDs must be unique');
    if (!isNodeId(nodeId) || (parentNodeId !== undefined && !isNodeId(parentNodeId))) {
      return invalid(
        'Unicode top-level NIDs and parent NIDs must be non-null unsigned 32-bit values',
      );
    }
    this.#nodeIds.set(nodeId, NOT_WRITTEN);
    this.#recordNodeId(nodeId);
    this.#recordSubnodeIds(subnodes);

    const dataBlockId = data === undefined ? ok(0n) : await writeDataTree(this.#blocks, data);
    if (dataBlockId.isErr()) return dataBlockId;
    const subnodeBlockId =
      subnodes.length === 0 ? ok() : await writeSubnodeTree(this.#blocks, subnodes);
    if (subnodeBlockId.isErr()) return subnodeBlockId;
    const entry = encodeUnicodeNodeBTreeLeafEntry({
      dataBlockId: dataBlockId.value,
      nodeId,
      parentNodeId,
      subnodeBlockId: subnodeBlockId.value,
    });
    if (entry.isErr()) return entry;
    this.#nodeIds.set(nodeId, this.#nbtRecords.push(entry.value));
    return ok();
  }

  /** Writes nodes in the order given and stops at the first failure. */
  async writeNodes(nodes: Iterable<EitherResult<NdbNode>>): Promise<EitherResult<unknown>> {
    for (const node of nodes) {
      if (node.isErr()) return node;
      const written = await this.writeNode(node.value);
      if (written.isErr()) return written;
    }
    return ok();
  }

  /** Writes a block of data for a node that comes later with all its `blocks`. */
  async writeDataBlock(data: Uint8Array): Promise<EitherResult<DataTreeReference>> {
    return this.#finalized ? alreadyFinalized() : this.#blocks.writeExternalBlock(data);
  }

  /** Makes sure that a source of declared length 0 yields nothing. */
  async verifyEmptySource(source: AttachmentSource): Promise<EitherResult<unknown>> {
    return consumeSource(source, 1, async () => ok());
  }

  /** Completes the file and gives its length in bytes. */
  async finalize(): Promise<EitherResult<number>> {
    if (this.#finalized) return alreadyFinalized();
    this.#finalized = true;
    const allocatePageId = () => this.#allocatePageId();
    const space = this.#space;
    const trees = [
      { kind: 'bbt', entries: this.#blocks.bbtRecords, root: BLOCK_B_TREE_ROOT },
      { kind: 'nbt', entries: this.#sortedNodeEntries(), root: NODE_B_TREE_ROOT },
    ] as const;
    for (const tree of trees) {
      const written = await writeBTree({ ...tree, space, allocatePageId });
      if (written.isErr()) return written;
    }

    const allocation = await space.finish(allocatePageId());
    if (allocation.isErr()) return allocation;
    const { fileByteLength, lastAllocationMapOffset, freeByteLength } = allocation.value;
    const header = encodeUnicodePstHeader({
      cryptMethod: this.#cryptMethod,
      nextBlockId: this.#blocks.nextBlockId,
      nextPageId: this.#nextPageId,
      nodeIndexByType: this.#nodeIndexByType,
      root: {
        fileEof: BigInt(fileByteLength),
        allocationMapLastOffset: BigInt(lastAllocationMapOffset),
        allocationMapFreeByteLength: BigInt(freeByteLength),
        pageMapFreeByteLength: 0n,
        nodeBTree: asReference(NODE_B_TREE_ROOT),
        blockBTree: asReference(BLOCK_B_TREE_ROOT),
        allocationMapValid: true,
      },
      uniqueValue: this.#uniqueValue,
    });
    if (header.isErr()) return header;
    const written = await space.writeFixed(header.value, HEADER_OFFSET);
    return written.isErr() ? written : ok(fileByteLength);
  }

  /** Waits until the sink is no longer in use, also after a failure. */
  async settle(): Promise<void> {
    await this.#space.settle();
  }

  #sortedNodeEntries(): SortedEntries {
    const written = [...this.#nodeIds].filter(([, position]) => position !== NOT_WRITTEN);
    const nodeIds = Uint32Array.from(written, ([nodeId]) => nodeId).sort();
    return {
      length: nodeIds.length,
      at: (position) =>
        this.#nbtRecords.at(this.#nodeIds.get(nodeIds[position] ?? 0) ?? NOT_WRITTEN),
    };
  }

  #allocatePageId(): bigint {
    const pageId = this.#nextPageId;
    this.#nextPageId += PAGE_ID_STEP;
    return pageId;
  }

  /** Keeps the header's counters at the highest index given out, so that later ids are new. */
  #recordNodeId(nodeId: number): void {
    const type = nodeId & NODE_TYPE_MASK;
    const index = nodeId >>> NODE_TYPE_BIT_LENGTH;
    this.#nodeIndexByType[type] = Math.max(this.#nodeIndexByType[type] ?? 0, index);
  }

  #recordSubnodeIds(subnodes: readonly Subnode[]): void {
    for (const { nodeId, subnodes: inner = [] } of subnodes) {
      this.#recordNodeId(nodeId);
      this.#recordSubnodeIds(inner);
    }
  }
}

function asReference({ fileOffset, pageId }: { fileOffset: number; pageId: bigint }) {
  return { fileOffset: BigInt(fileOffset), pageId };
}

function alreadyFinalized() {
  return invalid('Incremental NDB Writer has already been finalized');
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_NDB_LAYOUT', reason);
}
