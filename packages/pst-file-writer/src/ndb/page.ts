import { type EitherResult, ok } from 'corvane-err-utils';
import { computePstCrc32 } from '../binary/computePstCrc32.ts';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { pstWriterError } from '../binary/pstWriterError.ts';

export const NDB_PAGE_BYTE_LENGTH = 512;
export const UNICODE_PAGE_DATA_BYTE_LENGTH = 496;

export const NDB_PAGE_TYPE = {
  blockBTree: 0x80,
  nodeBTree: 0x81,
  freeMap: 0x82,
  allocationPageMap: 0x83,
  allocationMap: 0x84,
  freePageMap: 0x85,
  densityList: 0x86,
} as const;
export type NdbPageType = (typeof NDB_PAGE_TYPE)[keyof typeof NDB_PAGE_TYPE];

/** Frames 496 bytes as a page: the data, then its type, signature, checksum and id. */
export function encodeUnicodePage({
  data,
  pageType,
  pageId,
  signature,
}: {
  data: Uint8Array;
  pageType: NdbPageType;
  pageId: bigint;
  signature: number;
}): EitherResult<Uint8Array> {
  if (data.length !== UNICODE_PAGE_DATA_BYTE_LENGTH) {
    return pstWriterError(
      'PST_WRITER_INVALID_NDB_PAGE',
      `Unicode NDB page data must be ${UNICODE_PAGE_DATA_BYTE_LENGTH} bytes; received ${data.length}`,
    );
  }
  const writer = new LittleEndianBufferWriter(NDB_PAGE_BYTE_LENGTH);
  writer.writeBytes(data);
  writer.writeUint8(pageType);
  writer.writeUint8(pageType);
  writer.writeUint16(signature);
  writer.writeUint32(computePstCrc32(data));
  writer.writeUint64(pageId);
  return ok(writer.finish());
}

/** The signature that ties a page or block to its place: a page or block read elsewhere is stray. */
export function computeNdbPageSignature({
  fileOffset,
  pageId,
}: {
  fileOffset: bigint;
  pageId: bigint;
}): number {
  const mixed = Number(BigInt.asUintN(32, fileOffset ^ pageId));
  return (mixed >>> 16) ^ (mixed & 0xffff);
}
