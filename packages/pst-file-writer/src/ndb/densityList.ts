import type { EitherResult } from 'corvane-err-utils';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { UNICODE_NDB_ALLOCATION } from './allocationLayout.ts';
import {
  computeNdbPageSignature,
  encodeUnicodePage,
  NDB_PAGE_TYPE,
  UNICODE_PAGE_DATA_BYTE_LENGTH,
} from './page.ts';

const MAXIMUM_ENTRY_COUNT = 119;
const BACKFILL_COMPLETE = 1;
const FREE_SLOT_COUNT_SHIFT = 20;

/**
 * Encodes the page that tells a mail program where to put new data: first the last stretch, which
 * it names on its own, then the other ones with room, most room first.
 */
export function encodeDensityListPage(
  freeSlotCounts: readonly number[],
  pageId: bigint,
): EitherResult<Uint8Array> {
  const last = freeSlotCounts.length - 1;
  const entries = freeSlotCounts
    .slice(0, last)
    .map((freeSlotCount, stretch) => ({ stretch, freeSlotCount }))
    .filter(({ freeSlotCount }) => freeSlotCount > 0)
    .sort((a, b) => b.freeSlotCount - a.freeSlotCount)
    .slice(0, MAXIMUM_ENTRY_COUNT);

  const writer = new LittleEndianBufferWriter(UNICODE_PAGE_DATA_BYTE_LENGTH);
  writer.writeUint8(BACKFILL_COMPLETE);
  writer.writeUint8(entries.length);
  writer.writeUint16(0);
  writer.writeUint32(last);
  for (const { stretch, freeSlotCount } of entries) {
    writer.writeUint32(stretch + freeSlotCount * 2 ** FREE_SLOT_COUNT_SHIFT);
  }
  return encodeUnicodePage({
    data: writer.finish(),
    pageType: NDB_PAGE_TYPE.densityList,
    pageId,
    signature: computeNdbPageSignature({
      fileOffset: BigInt(UNICODE_NDB_ALLOCATION.densityListOffset),
      pageId,
    }),
  });
}
