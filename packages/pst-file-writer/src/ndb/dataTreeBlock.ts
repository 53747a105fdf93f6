import { type EitherResult, ok } from 'corvane-err-utils';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { type BlockPlace, frameBlock, MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH } from './block.ts';

const DATA_TREE_BLOCK_TYPE = 1;
export const DATA_TREE_BLOCK_HEADER_BYTE_LENGTH = 8;
export const UNICODE_BID_BYTE_LENGTH = 8;
/** The most children that one block of a data tree can list. */
export const MAX_UNICODE_DATA_TREE_BLOCK_ENTRY_COUNT = Math.floor(
  (MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH - DATA_TREE_BLOCK_HEADER_BYTE_LENGTH) /
    UNICODE_BID_BYTE_LENGTH,
);
/** The most data that one node can hold: the trees count its bytes in 32 bits. */
const MAX_UNICODE_DATA_TREE_BYTE_LENGTH = 2 ** 32 - 1;

/** Encodes a block that lists the blocks of longer data in order: data blocks, or such lists. */
export function encodeUnicodeDataTreeBlock({
  childBlockIds,
  level,
  totalDataByteLength,
  ...place
}: BlockPlace & {
  childBlockIds: readonly bigint[];
  level: 1 | 2;
  totalDataByteLength: number;
}): EitherResult<Uint8Array> {
  if (totalDataByteLength > MAX_UNICODE_DATA_TREE_BYTE_LENGTH) {
    return pstWriterError(
      'PST_WRITER_INVALID_NDB_DATA_TREE',
      `PST Data Trees hold at most ${MAX_UNICODE_DATA_TREE_BYTE_LENGTH} bytes`,
    );
  }
  const writer = new LittleEndianBufferWriter(
    DATA_TREE_BLOCK_HEADER_BYTE_LENGTH + UNICODE_BID_BYTE_LENGTH * childBlockIds.length,
  );
  writer.writeUint8(DATA_TREE_BLOCK_TYPE);
  writer.writeUint8(level);
  writer.writeUint16(childBlockIds.length);
  writer.writeUint32(totalDataByteLength);
  for (const childBlockId of childBlockIds) writer.writeUint64(childBlockId);
  return ok(frameBlock(writer.finish(), place));
}
