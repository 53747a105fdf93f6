/*
 * Builds a tree of pages bottom up from sorted entries. Each round writes one level and collects a
 * parent entry per page, and these become the input of the next round, until what remains fits on
 * one page. That last page is only encoded and returned, so the caller has to write it at the
 * root's place.
 */
import type { EitherResult } from 'corvane-err-utils';
import {
  B_TREE_INTERMEDIATE_ENTRY_BYTE_LENGTH,
  encodeUnicodeBTreeIntermediateEntry,
} from './bTreeEntry.ts';
import { type BTreeKind, encodeUnicodeBTreePage, getBTreePageCapacity } from './bTreePage.ts';
import type { FileSpace } from './fileSpace.ts';
import type { NdbPageReference } from './header.ts';
import { PackedRecords } from './packedRecords.ts';

/** Encoded entries in ascending order; each begins with its 64-bit key. */
export interface SortedEntries {
  length: number;
  at(position: number): Uint8Array;
}

/** Writes a tree from its leaves up and returns the root page, which has a fixed place. */
export async function writeBTree({
  kind,
  entries,
  root,
  space,
  allocatePageId,
}: {
  kind: BTreeKind;
  entries: SortedEntries;
  root: NdbPageReference;
  space: FileSpace;
  allocatePageId: () => bigint;
}): Promise<EitherResult<Uint8Array>> {
  let children = entries;
  let level = 0;
  // With 1000 block entries, level 0 takes 50 pages, level 1 takes 3, and those 3 entries go into
  // a root on level 2. With few entries or none the loop is skipped and the root is itself a leaf.
  while (children.length > getBTreePageCapacity(kind, level)) {
    const capacity = getBTreePageCapacity(kind, level);
    const parents = new PackedRecords(B_TREE_INTERMEDIATE_ENTRY_BYTE_LENGTH);
    for (let start = 0; start < children.length; start += capacity) {
      const group = entriesFrom(children, start, capacity);
      const pageId = allocatePageId();
      const place = space.writePage((fileOffset) =>
        encodeUnicodeBTreePage({ entries: group, fileOffset, kind, level, pageId }),
      );
      if (place.isErr()) return place;
      const parent = encodeUnicodeBTreeIntermediateEntry({
        childFileOffset: place.value,
        childPageId: pageId,
        key: keyOf(children.at(start)),
      });
      if (parent.isErr()) return parent;
      parents.push(parent.value);
      // Awaited after every page so that the loop does not run ahead of the disk and stops once a
      // write has failed.
      const caughtUp = await space.catchUp();
      if (caughtUp.isErr()) return caughtUp;
    }
    children = parents;
    level++;
  }
  return encodeUnicodeBTreePage({
    entries: entriesFrom(children, 0, children.length),
    fileOffset: BigInt(root.fileOffset),
    kind,
    level,
    pageId: root.pageId,
  });
}

function entriesFrom(entries: SortedEntries, start: number, count: number): Uint8Array[] {
  // The last group of a level may be shorter than the capacity.
  const length = Math.min(count, entries.length - start);
  return Array.from({ length }, (_, position) => entries.at(start + position));
}

function keyOf(entry: Uint8Array): bigint {
  // Starts at byteOffset because an entry may be a view into a larger buffer.
  return new DataView(entry.buffer, entry.byteOffset).getBigUint64(0, true);
}
