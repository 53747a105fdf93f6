/*
 * Packs encoded entries into one tree page and appends the figures that describe them. The kind of
 * tree and the level together decide the entry length, which in turn sets the capacity; the tree
 * writer uses that same capacity to split its entries, so its groups fit the check made here. The
 * order of the entries is not checked, so callers must pass them in ascending key order.
 */
import type { EitherResult } from 'corvane-err-utils';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { pstWriterError } from '../binary/pstWriterError.ts';
import {
  B_TREE_INTERMEDIATE_ENTRY_BYTE_LENGTH,
  BLOCK_B_TREE_LEAF_ENTRY_BYTE_LENGTH,
  NODE_B_TREE_LEAF_ENTRY_BYTE_LENGTH,
} from './bTreeEntry.ts';
import {
  computeNdbPageSignature,
  encodeUnicodePage,
  NDB_PAGE_TYPE,
  UNICODE_PAGE_DATA_BYTE_LENGTH,
} from './page.ts';

const BTREE_ENTRY_AREA_BYTE_LENGTH = 488;
const MAXIMUM_LEVEL = 8;

/** The two trees of a file: of all blocks, and of all nodes. */
export type BTreeKind = 'bbt' | 'nbt';

export const BTREE_PAGE_CONFIGURATION = {
  bbt: {
    leafEntryByteLength: BLOCK_B_TREE_LEAF_ENTRY_BYTE_LENGTH,
    pageType: NDB_PAGE_TYPE.blockBTree,
  },
  nbt: {
    leafEntryByteLength: NODE_B_TREE_LEAF_ENTRY_BYTE_LENGTH,
    pageType: NDB_PAGE_TYPE.nodeBTree,
  },
} as const;

/** How many entries a page of a tree can hold on a level. */
export function getBTreePageCapacity(kind: BTreeKind, level: number): number {
  // Block leaves and pages above the leaves hold 488 / 24 = 20 entries, node leaves 488 / 32 = 15;
  // both leave 8 bytes of the area over.
  return Math.floor(BTREE_ENTRY_AREA_BYTE_LENGTH / entryByteLength(kind, level));
}

/** Encodes a page of a tree from its entries; level 0 holds the leaves. */
export function encodeUnicodeBTreePage({
  entries,
  fileOffset,
  kind,
  level,
  pageId,
}: {
  entries: readonly Uint8Array[];
  fileOffset: bigint;
  kind: BTreeKind;
  level: number;
  pageId: bigint;
}): EitherResult<Uint8Array> {
  if (!Number.isInteger(level) || level < 0 || level > MAXIMUM_LEVEL) {
    return invalid('Unicode BTree page level must be an integer from 0 to 8');
  }
  const page = `${kind.toUpperCase()} ${level === 0 ? 'leaf' : 'intermediate'}`;
  const byteLength = entryByteLength(kind, level);
  const capacity = getBTreePageCapacity(kind, level);
  if (entries.length > capacity) {
    return invalid(`${page} page cannot contain more than ${capacity} entries`);
  }
  // The page stores a single entry length for all its entries, so one of another size would shift
  // those behind it.
  if (entries.some((entry) => entry.length !== byteLength)) {
    return invalid(`${page} entry must contain ${byteLength} bytes`);
  }

  const writer = new LittleEndianBufferWriter(UNICODE_PAGE_DATA_BYTE_LENGTH);
  for (const entry of entries) writer.writeBytes(entry);
  // Jumps over unused entry room, so the four figures stand at the same place however few entries
  // there are, even none.
  writer.offset = BTREE_ENTRY_AREA_BYTE_LENGTH;
  writer.writeUint8(entries.length);
  writer.writeUint8(capacity);
  writer.writeUint8(byteLength);
  writer.writeUint8(level);
  // The signature is computed from the place as well as the id, so a page encoded for one offset
  // cannot be moved to another without encoding it again.
  return encodeUnicodePage({
    data: writer.finish(),
    pageType: BTREE_PAGE_CONFIGURATION[kind].pageType,
    pageId,
    signature: computeNdbPageSignature({ fileOffset, pageId }),
  });
}

function entryByteLength(kind: BTreeKind, level: number): number {
  return level === 0
    ? BTREE_PAGE_CONFIGURATION[kind].leafEntryByteLength
    : B_TREE_INTERMEDIATE_ENTRY_BYTE_LENGTH;
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_NDB_B_TREE', reason);
}
