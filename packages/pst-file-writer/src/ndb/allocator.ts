import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import {
  getAllocationMapOffset,
  getUnicodeNdbReservedMapOffsets,
  UNICODE_NDB_ALLOCATION,
} from './allocationLayout.ts';
import {
  MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH,
  NDB_BLOCK_ALIGNMENT,
  UNICODE_BLOCK_TRAILER_BYTE_LENGTH,
} from './block.ts';
import { encodeDensityListPage } from './densityList.ts';
import {
  encodeUnicodePage,
  NDB_PAGE_BYTE_LENGTH,
  NDB_PAGE_TYPE,
  type NdbPageType,
  UNICODE_PAGE_DATA_BYTE_LENGTH,
} from './page.ts';
import { countFreeSlots, getMaximumContiguousFreeSlotCount, markSlots } from './slotBitmap.ts';

const MAXIMUM_BLOCK_ALLOCATION =
  MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH + UNICODE_BLOCK_TRAILER_BYTE_LENGTH;

export interface MapPage {
  fileOffset: number;
  bytes: Uint8Array;
}

export interface FinishedAllocation {
  pages: MapPage[];
  fileByteLength: number;
  lastAllocationMapOffset: number;
  freeByteLength: number;
}

/**
 * Hands out places in the file in rising order, never on a map page. The maps of a stretch are
 * ready as soon as its last place is given out, so they can go to the disk together with it.
 */
export class UnicodeNdbAllocator {
  #cursor: number = UNICODE_NDB_ALLOCATION.firstDynamicOffset;
  #stretch = 0;
  #bitmap = new Uint8Array(UNICODE_PAGE_DATA_BYTE_LENGTH);
  #readyMapPages: MapPage[] = [];
  readonly #freeSlotCounts: number[] = [];
  readonly #longestFreeRuns: number[] = [];

  constructor() {
    this.#reserveMapPages();
    this.#mark(UNICODE_NDB_ALLOCATION.blockBTreeRootOffset, NDB_PAGE_BYTE_LENGTH);
    this.#mark(UNICODE_NDB_ALLOCATION.nodeBTreeRootOffset, NDB_PAGE_BYTE_LENGTH);
  }

  /** Reserves the place of a block of 64 to 8192 bytes, its trailer included. */
  allocateBlock(allocationByteLength: number): EitherResult<number> {
    if (
      !Number.isInteger(allocationByteLength / NDB_BLOCK_ALIGNMENT) ||
      allocationByteLength < NDB_BLOCK_ALIGNMENT ||
      allocationByteLength > MAXIMUM_BLOCK_ALLOCATION
    ) {
      return pstWriterError(
        'PST_WRITER_INVALID_NDB_ALLOCATION',
        'NDB block allocation must be a 64-byte multiple from 64 to 8192',
      );
    }
    return this.#place(allocationByteLength, NDB_BLOCK_ALIGNMENT);
  }

  /** Reserves the place of a tree page, which stands at a multiple of 512. */
  allocatePage(): EitherResult<number> {
    return this.#place(NDB_PAGE_BYTE_LENGTH, NDB_PAGE_BYTE_LENGTH);
  }

  /** Hands over the map pages that became ready since the last call. */
  takeReadyMapPages(): MapPage[] {
    const pages = this.#readyMapPages;
    this.#readyMapPages = [];
    return pages;
  }

  /** Ends the allocation: the map pages still missing and the figures for the header. */
  finish(densityListPageId: bigint): EitherResult<FinishedAllocation> {
    const closed = this.#closeStretch();
    if (closed.isErr()) return closed;
    const pages = this.takeReadyMapPages();

    const { initialFMapAllocationMapCount, freeMapAllocationMapCount } = UNICODE_NDB_ALLOCATION;
    for (
      let index = initialFMapAllocationMapCount;
      index <= this.#stretch;
      index += freeMapAllocationMapCount
    ) {
      const freeMap = this.#encodeFreeMapPage(index);
      if (freeMap.isErr()) return freeMap;
      pages.push(freeMap.value);
    }

    const densityList = encodeDensityListPage(this.#freeSlotCounts, densityListPageId);
    if (densityList.isErr()) return densityList;
    pages.push({
      fileOffset: UNICODE_NDB_ALLOCATION.densityListOffset,
      bytes: densityList.value,
    });

    const freeSlotCount = this.#freeSlotCounts.reduce((sum, count) => sum + count, 0);
    return ok({
      pages,
      fileByteLength: getAllocationMapOffset(this.#stretch + 1),
      lastAllocationMapOffset: getAllocationMapOffset(this.#stretch),
      freeByteLength: freeSlotCount * NDB_BLOCK_ALIGNMENT,
    });
  }

  #place(byteLength: number, alignment: number): EitherResult<number> {
    let fileOffset = roundUp(this.#cursor, alignment);
    if (fileOffset + byteLength > getAllocationMapOffset(this.#stretch + 1)) {
      const closed = this.#closeStretch();
      if (closed.isErr()) return closed;
      this.#stretch++;
      this.#bitmap = new Uint8Array(UNICODE_PAGE_DATA_BYTE_LENGTH);
      fileOffset = this.#reserveMapPages();
    }
    this.#mark(fileOffset, byteLength);
    this.#cursor = fileOffset + byteLength;
    return ok(fileOffset);
  }

  /** Marks the current stretch's own map pages and returns the first place behind them. */
  #reserveMapPages(): number {
    const byteLength = getUnicodeNdbReservedMapOffsets(this.#stretch).size * NDB_PAGE_BYTE_LENGTH;
    this.#mark(getAllocationMapOffset(this.#stretch), byteLength);
    return getAllocationMapOffset(this.#stretch) + byteLength;
  }

  #mark(fileOffset: number, byteLength: number): void {
    const start = fileOffset - getAllocationMapOffset(this.#stretch);
    markSlots(this.#bitmap, start / NDB_BLOCK_ALIGNMENT, byteLength / NDB_BLOCK_ALIGNMENT);
  }

  #closeStretch(): EitherResult<undefined> {
    this.#freeSlotCounts.push(countFreeSlots(this.#bitmap));
    this.#longestFreeRuns.push(getMaximumContiguousFreeSlotCount(this.#bitmap));
    for (const [pageType, fileOffset] of getUnicodeNdbReservedMapOffsets(this.#stretch)) {
      // A free map tells of stretches still to come, so it waits for the end.
      if (pageType === NDB_PAGE_TYPE.freeMap) continue;
      const data = pageType === NDB_PAGE_TYPE.allocationMap ? this.#bitmap : nothingFree;
      const page = encodeMapPage(pageType, fileOffset, data);
      if (page.isErr()) return page;
      this.#readyMapPages.push(page.value);
    }
    return ok();
  }

  /** The longest free run of the stretch with this map and of each one up to the next such map. */
  #encodeFreeMapPage(index: number): EitherResult<MapPage> {
    const data = new Uint8Array(UNICODE_PAGE_DATA_BYTE_LENGTH);
    data.set(this.#longestFreeRuns.slice(index, index + data.length));
    const behindOtherMaps = getAllocationMapOffset(index) + 2 * NDB_PAGE_BYTE_LENGTH;
    return encodeMapPage(NDB_PAGE_TYPE.freeMap, behindOtherMaps, data);
  }
}

const nothingFree = new Uint8Array(UNICODE_PAGE_DATA_BYTE_LENGTH).fill(0xff);

/** Map pages carry their own place as id, which makes their signature 0. */
function encodeMapPage(
  pageType: NdbPageType,
  fileOffset: number,
  data: Uint8Array,
): EitherResult<MapPage> {
  const page = encodeUnicodePage({ data, pageType, pageId: BigInt(fileOffset), signature: 0 });
  return page.isErr() ? page : ok({ fileOffset, bytes: page.value });
}

function roundUp(value: number, alignment: number): number {
  return Math.ceil(value / alignment) * alignment;
}
