import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { UNICODE_NDB_ALLOCATION } from './allocationLayout.ts';
import { type AttachmentSource, consumeSource } from './attachmentSource.ts';
import { BlockWriter, type DataTreeReference } from './blockWriter.ts';
import {
  encodeUnicodeNodeBTreeLeafEntry,
  NODE_B_TREE_LEAF_ENTRY_BYTE_LENGTH,
} from './bTreeEntry.ts';
import type { BTreeKind } from './bTreePage.ts';
import { type SortedEntries, writeBTree } from './bTreeWriter.ts';
import type { PstCryptMethod } from './dataBlock.ts';
import { type NodeData, writeDataTree } from './dataTreeWriter.ts';
import { FileSpace } from './fileSpace.ts';
import {
  encodeUnicodePstHeader,
  INITIAL_NODE_INDEX_BY_TYPE,
  type NdbPageReference,
} from './header.ts';
import { isNodeId } from './identifiers.ts';
import { PackedRecords } from './packedRecords.ts';
import type { RandomAccessSink } from './randomAccessSink.ts';
import { sortPositions } from './sortPositions.ts';
import { type Subnode, writeSubnodeTree } from './subnodeTreeWriter.ts';

const HEADER_OFFSET = 0;
const BLOCK_B_TREE_ROOT = { fileOffset: UNICODE_NDB_ALLOCATION.blockBTreeRootOffset, pageId: 1n };
const NODE_B_TREE_ROOT = { fileOffset: UNICODE_NDB_ALLOCATION.nodeBTreeRootOffset, pageId: 3n };
const FIRST_FREE_PAGE_ID = 5n;
/** Page ids stay odd. */
const PAGE_ID_STEP = 2n;
const NODE_TYPE_BIT_LENGTH = 5;
const NODE_TYPE_MASK = 0x1f;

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
  /** The node ids of these records, in the same order. */
  readonly #writtenNodeIds: number[] = [];
  /** Every id that was ever accepted, also those of nodes whose writing failed. */
  readonly #nodeIds = new Set<number>();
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
    this.#nodeIds.add(nodeId);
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
    this.#nbtRecords.push(entry.value);
    this.#writtenNodeIds.push(nodeId);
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
    if (this.#finalized) return alreadyFinalized();
    const written = this.#blocks.writeExternalBlock(data);
    const caughtUp = await this.#blocks.catchUp();
    return caughtUp.isErr() ? caughtUp : written;
  }

  /** Makes sure that a source of declared length 0 yields nothing. */
  async verifyEmptySource(source: AttachmentSource): Promise<EitherResult<unknown>> {
    return consumeSource(source, 1, async () => ok());
  }

  /** Completes the file and returns its length in bytes. */
  async finalize(): Promise<EitherResult<number>> {
    if (this.#finalized) return alreadyFinalized();
    this.#finalized = true;
    const blockTree = await this.#writeTree('bbt', this.#blocks.bbtRecords, BLOCK_B_TREE_ROOT);
    if (blockTree.isErr()) return blockTree;
    const nodeTree = await this.#writeTree('nbt', this.#sortedNodeEntries(), NODE_B_TREE_ROOT);
    if (nodeTree.isErr()) return nodeTree;
    const allocation = await this.#space.finish(this.#allocatePageId());
    if (allocation.isErr()) return allocation;
    const { fileByteLength, lastAllocationMapOffset, freeByteLength } = allocation.value;
    const header = encodeUnicodePstHeader({
      cryptMethod: this.#cryptMethod,
      nextBlockId: this.#blocks.nextBlockId,
      nextPageId: this.#nextPageId,
      nodeIndexByType: this.#nodeIndexByType,
      root: {
        fileEof: fileByteLength,
        allocationMapLastOffset: lastAllocationMapOffset,
        allocationMapFreeByteLength: freeByteLength,
        pageMapFreeByteLength: 0,
        nodeBTree: NODE_B_TREE_ROOT,
        blockBTree: BLOCK_B_TREE_ROOT,
        allocationMapValid: true,
      },
      uniqueValue: this.#uniqueValue,
    });
    if (header.isErr()) return header;
    const fixed = [
      { bytes: blockTree.value, fileOffset: BLOCK_B_TREE_ROOT.fileOffset },
      { bytes: nodeTree.value, fileOffset: NODE_B_TREE_ROOT.fileOffset },
      { bytes: header.value, fileOffset: HEADER_OFFSET },
    ];
    for (const { bytes, fileOffset } of fixed) {
      const written = await this.#space.writeFixed(bytes, fileOffset);
      if (written.isErr()) return written;
    }
    return ok(fileByteLength);
  }

  /** Waits until the sink is no longer in use, also after a failure. */
  settle(): Promise<void> {
    return this.#space.settle();
  }

  #writeTree(kind: BTreeKind, entries: SortedEntries, root: NdbPageReference) {
    const allocatePageId = () => this.#allocatePageId();
    return writeBTree({ kind, entries, root, space: this.#space, allocatePageId });
  }

  #sortedNodeEntries(): SortedEntries {
    const positions = sortPositions(this.#writtenNodeIds);
    return {
      length: positions.length,
      at: (index) => this.#nbtRecords.at(positions[index] ?? positions.length),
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

function alreadyFinalized() {
  return invalid('Incremental NDB Writer has already been finalized');
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_NDB_LAYOUT', reason);
}
