import { NDB_PAGE_BYTE_LENGTH, NDB_PAGE_TYPE, type NdbPageType } from './page.ts';

/** Where the format keeps its allocation maps, and where this writer puts the tree roots. */
export const UNICODE_NDB_ALLOCATION = {
  densityListOffset: 0x4200,
  firstAllocationMapOffset: 0x4400,
  /** The stretch of the file that one allocation map describes: 496 bytes of bits, 64 bytes each. */
  allocationMapInterval: 496 * 8 * 64,
  allocationPageMapPeriod: 8,
  initialFMapAllocationMapCount: 128,
  freeMapAllocationMapCount: 496,
  firstFreePageMapAllocationMapCount: 8192,
  freePageMapAllocationMapCount: 31_744,
  blockBTreeRootOffset: 0x4800,
  nodeBTreeRootOffset: 0x4a00,
  firstDynamicOffset: 0x4c00,
} as const;

export function getAllocationMapOffset(index: number): number {
  const { firstAllocationMapOffset, allocationMapInterval } = UNICODE_NDB_ALLOCATION;
  return firstAllocationMapOffset + index * allocationMapInterval;
}

/** The places of the map pages that stand at the start of a stretch, one right behind the other. */
export function getUnicodeNdbReservedMapOffsets(index: number): Map<NdbPageType, number> {
  const layout = UNICODE_NDB_ALLOCATION;
  const pageTypes: NdbPageType[] = [NDB_PAGE_TYPE.allocationMap];
  if (index % layout.allocationPageMapPeriod === 0) pageTypes.push(NDB_PAGE_TYPE.allocationPageMap);
  const { initialFMapAllocationMapCount, freeMapAllocationMapCount } = layout;
  if (recurs(index, initialFMapAllocationMapCount, freeMapAllocationMapCount)) {
    pageTypes.push(NDB_PAGE_TYPE.freeMap);
  }
  const { firstFreePageMapAllocationMapCount, freePageMapAllocationMapCount } = layout;
  if (recurs(index, firstFreePageMapAllocationMapCount, freePageMapAllocationMapCount)) {
    pageTypes.push(NDB_PAGE_TYPE.freePageMap);
  }
  return new Map(
    pageTypes.map((pageType, position) => [
      pageType,
      getAllocationMapOffset(index) + position * NDB_PAGE_BYTE_LENGTH,
    ]),
  );
}

function recurs(index: number, first: number, period: number): boolean {
  return index >= first && (index - first) % period === 0;
}
