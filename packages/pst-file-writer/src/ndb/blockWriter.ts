import { type EitherResult, ok } from 'corvane-err-utils';
import type { BlockPlace } from './block.ts';
import {
  BLOCK_B_TREE_LEAF_ENTRY_BYTE_LENGTH,
  encodeUnicodeBlockBTreeLeafEntry,
} from './bTreeEntry.ts';
import { encodeUnicodeDataBlock, type PstCryptMethod } from './dataBlock.ts';
import type { FileSpace } from './fileSpace.ts';
import { PackedRecords } from './packedRecords.ts';

const FIRST_BLOCK_ID = 4n;
const BLOCK_ID_STEP = 4n;
const INTERNAL_BLOCK_ID_BIT = 2n;
/** A block that one place refers to counts two: that place and its own entry in the block tree. */
const REFERENCE_COUNT = 2;

/** A stored block of a node's data, or of a list of such blocks, and the data bytes below it. */
export interface DataTreeReference {
  blockId: bigint;
  byteLength: number;
}

/** Assigns ids to blocks, writes them and remembers an entry of the block tree for each. */
export class BlockWriter {
  readonly bbtRecords = new PackedRecords(BLOCK_B_TREE_LEAF_ENTRY_BYTE_LENGTH);
  readonly #space: FileSpace;
  readonly #cryptMethod: PstCryptMethod;
  #nextBlockId = FIRST_BLOCK_ID;

  constructor(space: FileSpace, cryptMethod: PstCryptMethod) {
    this.#space = space;
    this.#cryptMethod = cryptMethod;
  }

  get nextBlockId(): bigint {
    return this.#nextBlockId;
  }

  /** Writes 1 to 8176 bytes of a node's data. */
  writeExternalBlock(data: Uint8Array): EitherResult<DataTreeReference> {
    const blockId = this.#allocateBlockId();
    const cryptMethod = this.#cryptMethod;
    const written = this.#writeBlock(blockId, data.length, (place) =>
      encodeUnicodeDataBlock({ ...place, cryptMethod, data }),
    );
    return written.isErr() ? written : ok({ blockId, byteLength: data.length });
  }

  /** Writes a block of a data tree or subnode tree and returns its id. */
  writeInternalBlock(
    rawByteLength: number,
    encode: (place: BlockPlace) => EitherResult<unknown>,
  ): EitherResult<bigint> {
    const blockId = this.#allocateBlockId() | INTERNAL_BLOCK_ID_BIT;
    const written = this.#writeBlock(blockId, rawByteLength, encode);
    return written.isErr() ? written : ok(blockId);
  }

  /** Waits if the disk is behind, and returns the first failure of any write so far. */
  catchUp(): Promise<EitherResult<unknown>> {
    return this.#space.catchUp();
  }

  #writeBlock(
    blockId: bigint,
    dataByteLength: number,
    encode: (place: BlockPlace) => EitherResult<unknown>,
  ): EitherResult<unknown> {
    const place = this.#space.writeBlock(dataByteLength, (space) => encode({ blockId, ...space }));
    if (place.isErr()) return place;
    const entry = encodeUnicodeBlockBTreeLeafEntry({
      blockId,
      dataByteLength,
      fileOffset: place.value,
      referenceCount: REFERENCE_COUNT,
    });
    return entry.applyOnOk((bytes) => this.bbtRecords.push(bytes));
  }

  #allocateBlockId(): bigint {
    const blockId = this.#nextBlockId;
    this.#nextBlockId += BLOCK_ID_STEP;
    return blockId;
  }
}
