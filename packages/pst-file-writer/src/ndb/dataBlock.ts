import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import {
  type BlockPlace,
  frameBlock,
  MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH,
  NDB_BLOCK_ALIGNMENT,
} from './block.ts';

/** How data blocks are stored: as they are, or with every byte replaced through a fixed table. */
export type PstCryptMethod = 'none' | 'permute';

/** Encodes up to 8176 bytes of a node's data as the block that will stand at `fileOffset`. */
export function encodeUnicodeDataBlock({
  cryptMethod = 'none',
  data,
  ...place
}: BlockPlace & { cryptMethod?: PstCryptMethod; data: Uint8Array }): EitherResult<Uint8Array> {
  if (data.length < 1 || data.length > MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH) {
    return invalid(
      `Unicode Data Block data must contain 1 to ${MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH} bytes`,
    );
  }
  if (place.fileOffset % BigInt(NDB_BLOCK_ALIGNMENT) !== 0n) {
    return invalid('Unicode Data Block offset must be 64-byte aligned');
  }
  if (place.blockId < 4n || place.blockId % 4n !== 0n) {
    return invalid('Unicode external Data Block BID must be a positive multiple of four');
  }
  return ok(frameBlock(data, place, { permute: cryptMethod === 'permute' }));
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_NDB_DATA_BLOCK', reason);
}
