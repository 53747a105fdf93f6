import { type EitherResult, ok } from 'corvane-err-utils';
import { getStoredByteLength, PageBuffer } from '../binary/pageBuffer.ts';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH } from '../ndb/block.ts';
import { getHeapFillLevel } from './heapFillLevel.ts';

/** What a heap holds, as its header tells. */
export const UNICODE_HEAP_CLIENT_SIGNATURE = {
  tableContext: 0x7c,
  propertyContext: 0xbc,
} as const;
export type HeapClientSignature =
  (typeof UNICODE_HEAP_CLIENT_SIGNATURE)[keyof typeof UNICODE_HEAP_CLIENT_SIGNATURE];

const HEAP_SIGNATURE = 0xec;
/** Heap ids count the allocations of a page from 1, and the pages from 0. */
const HEAP_ID_STEP = 0x20;
const HEAP_ID_PAGE_STEP = 0x10000;
export const MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH = 3580;
const MAXIMUM_ALLOCATION_COUNT = 2047;
const MAXIMUM_PAGE_COUNT = 0x10000;

/** The first page tells how full the first 8 pages are; page 8 and every 128th after it go on. */
const FIRST_PAGE_LEVEL_COUNT = 8;
const LEVEL_PAGE_LEVEL_COUNT = 128;
const FIRST_PAGE_HEADER = { byteLength: 12, levelsOffset: 8 };
const LEVEL_PAGE_HEADER = { byteLength: 66, levelsOffset: 2 };
const OTHER_PAGE_HEADER = { byteLength: 2, levelsOffset: 2 };

/** A page of a heap that will not change any more: one block of the node's data. */
export interface HeapPage {
  position: number;
  bytes: Uint8Array;
}

interface OpenPage {
  position: number;
  content: PageBuffer;
  /** Where each allocation ends, after the end of the page's header. */
  ends: number[];
}

/**
 * A node's data, split into small allocations that are found by their heap ids. A heap of any size
 * can be written while it grows: pages that are full and settled can be taken away.
 */
export class HeapOnNode {
  readonly #clientSignature: HeapClientSignature;
  readonly #rootHeapId: number;
  readonly #firstPage = openPage(0);
  #levelPage = this.#firstPage;
  #page = this.#firstPage;
  #settledPages: HeapPage[] = [];

  /**
   * Starts a heap with its first allocations, which get the ids 0x20, 0x40 and so on and can be
   * changed until the heap is finished. A reader sets out from the one with the id `rootHeapId`.
   */
  constructor(
    clientSignature: HeapClientSignature,
    firstAllocations: readonly Uint8Array[],
    rootHeapId: number,
  ) {
    this.#clientSignature = clientSignature;
    this.#rootHeapId = rootHeapId;
    for (const bytes of firstAllocations) this.#append(bytes);
  }

  /** Stores a copy of up to 3580 bytes, or a text that takes no more, and returns its heap id. */
  allocate(value: Uint8Array | string): EitherResult<number> {
    const byteLength = getStoredByteLength(value);
    if (byteLength > MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH) {
      return invalid(
        `HN allocations hold at most ${MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH} bytes; received ${byteLength}`,
      );
    }
    if (!hasRoom(this.#page, byteLength)) {
      if (this.#page.position + 1 === MAXIMUM_PAGE_COUNT) {
        return invalid(`HN heaps hold at most ${MAXIMUM_PAGE_COUNT} pages`);
      }
      this.#startNextPage();
    }
    return ok(this.#append(value));
  }

  get pageCount(): number {
    return this.#page.position + 1;
  }

  /** The memory of one of the first allocations. */
  getFirstAllocation(heapId: number): Buffer {
    const { content, ends } = this.#firstPage;
    const index = heapId / HEAP_ID_STEP;
    return content.memory.subarray(ends[index - 1], ends[index]);
  }

  /** Hands over the pages that became settled since the last call, in no certain order. */
  takeSettledPages(): HeapPage[] {
    const pages = this.#settledPages;
    this.#settledPages = [];
    return pages;
  }

  /** Ends the heap and hands over all pages that were not taken yet. */
  finish(): HeapPage[] {
    this.#noteFillLevel();
    const header = this.#firstPage.content.memory;
    header.writeUInt8(HEAP_SIGNATURE, 2);
    header.writeUInt8(this.#clientSignature, 3);
    header.writeUInt32LE(this.#rootHeapId, 4);
    for (const page of new Set([this.#firstPage, this.#levelPage, this.#page])) {
      this.#settle(page, page !== this.#page);
    }
    return this.takeSettledPages();
  }

  #append(value: Uint8Array | string): number {
    const { content, ends, position } = this.#page;
    content.append(value);
    ends.push(content.length);
    return position * HEAP_ID_PAGE_STEP + (ends.length - 1) * HEAP_ID_STEP;
  }

  #startNextPage(): void {
    const full = this.#page;
    this.#noteFillLevel();
    this.#page = openPage(full.position + 1);
    if (full !== this.#levelPage) this.#settle(full, true);
    if (carriesLevels(this.#page.position)) {
      if (this.#levelPage !== this.#firstPage) this.#settle(this.#levelPage, true);
      this.#levelPage = this.#page;
    }
  }

  /** Two pages share a byte, the first one in its lower half. */
  #noteFillLevel(): void {
    const { position } = this.#page;
    const index = position - this.#levelPage.position;
    const place = headerOf(this.#levelPage.position).levelsOffset + (index >>> 1);
    const level = getHeapFillLevel(freeByteLength(this.#page)) << (index % 2 === 0 ? 0 : 4);
    const header = this.#levelPage.content.memory;
    header.writeUInt8(header.readUInt8(place) | level, place);
  }

  #settle(page: OpenPage, isFollowed: boolean): void {
    this.#settledPages.push({ position: page.position, bytes: encodePage(page, isFollowed) });
  }
}

/** The pages of a whole heap as the data of one node. */
export function joinHeapPages(pages: readonly HeapPage[]): Uint8Array {
  const [first] = pages;
  if (first && pages.length === 1) return first.bytes;
  return Buffer.concat(pages.toSorted((a, b) => a.position - b.position).map((p) => p.bytes));
}

function openPage(position: number): OpenPage {
  const content = new PageBuffer();
  content.extend(headerOf(position).byteLength);
  return { position, content, ends: [content.length] };
}

function carriesLevels(position: number): boolean {
  return position % LEVEL_PAGE_LEVEL_COUNT === FIRST_PAGE_LEVEL_COUNT;
}

function headerOf(position: number) {
  if (position === 0) return FIRST_PAGE_HEADER;
  return carriesLevels(position) ? LEVEL_PAGE_HEADER : OTHER_PAGE_HEADER;
}

/** Behind the allocations stands the page map: two counts and every end, from an even place on. */
function pageMapByteLength(allocationCount: number): number {
  return 4 + 2 * (allocationCount + 1);
}

function roundUpToEven(value: number): number {
  return value + (value % 2);
}

function hasRoom({ content, ends }: OpenPage, byteLength: number): boolean {
  const end = roundUpToEven(content.length + byteLength) + pageMapByteLength(ends.length);
  return end <= MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH && ends.length <= MAXIMUM_ALLOCATION_COUNT;
}

function freeByteLength({ content, ends }: OpenPage): number {
  const end = roundUpToEven(content.length) + pageMapByteLength(ends.length - 1);
  return MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH - end;
}

/** Pages that others follow are full blocks, since a node's data is cut at that length. */
function encodePage({ content, ends }: OpenPage, isFollowed: boolean): Uint8Array {
  content.extend(content.length % 2);
  const pageMap = content.extend(pageMapByteLength(ends.length - 1));
  if (isFollowed) content.extend(MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH - content.length);
  const { memory } = content;
  memory.writeUInt16LE(pageMap, 0);
  memory.writeUInt16LE(ends.length - 1, pageMap);
  ends.forEach((end, index) => {
    memory.writeUInt16LE(end, pageMap + 4 + 2 * index);
  });
  return content.finish();
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_B_TREE_ON_HEAP', reason);
}
