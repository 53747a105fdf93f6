/*
 * Encodes the fixed header of the file from the roots, counters and allocation state that the
 * caller supplies. The checksummed bytes are built first, as a piece of their own, because one
 * checksum stands in front of them and the other behind. Called without input, it describes a file
 * that consists of the header alone. The fields have no names or lengths in the file, so the order
 * of the writes is the layout.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { computePstCrc32 } from '../binary/computePstCrc32.ts';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { pstWriterError } from '../binary/pstWriterError.ts';
import type { PstCryptMethod } from './dataBlock.ts';

export const UNICODE_PST_HEADER_BYTE_LENGTH = 564;
const HEADER_PARTIAL_CRC_BYTE_LENGTH = 471;
const HEADER_CRC_DATA_BYTE_LENGTH = 516;
const DEPRECATED_MAP_BYTE_LENGTH = 128;

const NDB_MAGIC = 0x4e444221;
const NDB_CLIENT_MAGIC = 0x4d53;
const UNICODE_NDB_VERSION = 23;
const NDB_CLIENT_VERSION = 19;
const NDB_PLATFORM = 1;
const NDB_SENTINEL = 0x80;
const NDB_CRYPT_METHOD = { none: 0, permute: 1 } as const;
/**
 * The smallest valid block id, and a multiple of four as ids of data blocks must be.
 */
const INITIAL_BLOCK_BID = 4n;

const NODE_TYPE_COUNT = 32;
/** The index that each node type starts counting from in a new file. */
export const INITIAL_NODE_INDEX_BY_TYPE: readonly number[] = Array.from(
  { length: NODE_TYPE_COUNT },
  (_, type) => ({ 3: 0x4000, 4: 0x10000, 8: 0x8000 })[type] ?? 0x400,
);

/** A tree page as others refer to it. */
export interface NdbPageReference {
  fileOffset: number;
  pageId: bigint;
}

/** The file's size, the state of its allocation maps and the roots of its two trees. */
export interface NdbRoot {
  fileEof: number;
  allocationMapLastOffset: number;
  allocationMapFreeByteLength: number;
  pageMapFreeByteLength: number;
  nodeBTree: NdbPageReference;
  blockBTree: NdbPageReference;
  allocationMapValid: boolean;
}

export interface UnicodePstHeaderInput {
  cryptMethod?: PstCryptMethod;
  nextBlockId?: bigint;
  nextPageId: bigint;
  nodeIndexByType?: readonly number[];
  root: NdbRoot;
  uniqueValue?: number;
}

const noPage = { pageId: 0n, fileOffset: 0 };

/** A file that ends behind its header. */
const HEADER_ONLY_INPUT: UnicodePstHeaderInput = {
  nextPageId: 1n,
  root: {
    fileEof: UNICODE_PST_HEADER_BYTE_LENGTH,
    allocationMapLastOffset: 0,
    allocationMapFreeByteLength: 0,
    pageMapFreeByteLength: 0,
    nodeBTree: noPage,
    blockBTree: noPage,
    allocationMapValid: false,
  },
};

/** Encodes the 564 bytes that every file begins with, protected by two checksums. */
export function encodeUnicodePstHeader(input = HEADER_ONLY_INPUT): EitherResult<Uint8Array> {
  const crcData = encodeCrcData(input);
  if (crcData.isErr()) return crcData;
  const writer = new LittleEndianBufferWriter(UNICODE_PST_HEADER_BYTE_LENGTH);
  writer.writeUint32(NDB_MAGIC);
  // Byte 471 lies inside the 0xff fill, so this checksum leaves out the crypt method and the next
  // block id behind it; the second one covers them.
  writer.writeUint32(computePstCrc32(crcData.value.subarray(0, HEADER_PARTIAL_CRC_BYTE_LENGTH)));
  writer.writeBytes(crcData.value);
  // Ends at byte 528; the last 36 of the 564 bytes are not written here.
  writer.writeUint32(computePstCrc32(crcData.value));
  return ok(writer.finish());
}

function encodeCrcData({
  cryptMethod = 'none',
  nextBlockId = INITIAL_BLOCK_BID,
  nextPageId,
  nodeIndexByType = INITIAL_NODE_INDEX_BY_TYPE,
  root,
  uniqueValue = 0,
}: UnicodePstHeaderInput): EitherResult<Uint8Array> {
  // A longer or shorter list would shift every field behind the counters, the root included.
  if (nodeIndexByType.length !== NODE_TYPE_COUNT) {
    return pstWriterError(
      'PST_WRITER_INVALID_PST_HEADER',
      'Unicode PST Header requires exactly 32 NID_TYPE counters',
    );
  }
  const writer = new LittleEndianBufferWriter(HEADER_CRC_DATA_BYTE_LENGTH);
  writer.writeUint16(NDB_CLIENT_MAGIC);
  writer.writeUint16(UNICODE_NDB_VERSION);
  writer.writeUint16(NDB_CLIENT_VERSION);
  writer.writeUint8(NDB_PLATFORM);
  writer.writeUint8(NDB_PLATFORM);
  writer.fill({ value: 0, byteLength: 16 });
  writer.writeUint64(nextPageId);
  writer.writeUint32(uniqueValue);
  for (const index of nodeIndexByType) writer.writeUint32(index);
  writer.writeUint64(0n);
  writeRoot(writer, root);
  writer.writeUint32(0);
  // These 256 bytes stand at 248 to 503 of the checksummed data and hold no state of the file.
  writer.fill({ value: 0xff, byteLength: 2 * DEPRECATED_MAP_BYTE_LENGTH });
  writer.writeUint8(NDB_SENTINEL);
  writer.writeUint8(NDB_CRYPT_METHOD[cryptMethod]);
  writer.writeUint16(0);
  writer.writeUint64(nextBlockId);
  return ok(writer.finish());
}

function writeRoot(writer: LittleEndianBufferWriter, root: NdbRoot): void {
  writer.writeUint32(0);
  // `BigInt` throws on a fraction, so the sizes and offsets in the root must be whole numbers.
  writer.writeUint64(BigInt(root.fileEof));
  writer.writeUint64(BigInt(root.allocationMapLastOffset));
  writer.writeUint64(BigInt(root.allocationMapFreeByteLength));
  writer.writeUint64(BigInt(root.pageMapFreeByteLength));
  // The node tree comes first, and each reference is written id before offset, the reverse of the
  // order in `NdbPageReference`. Swapping either would point readers to the wrong pages.
  for (const { pageId, fileOffset } of [root.nodeBTree, root.blockBTree]) {
    writer.writeUint64(pageId);
    writer.writeUint64(BigInt(fileOffset));
  }
  // The valid state is stored as 2, not 1.
  writer.writeUint8(root.allocationMapValid ? 2 : 0);
  writer.fill({ value: 0, byteLength: 3 });
}
