import { computePstCrc32 } from '../binary/computePstCrc32.ts';
import { computeNdbPageSignature } from './page.ts';
import { permuteInPlace } from './permutativeEncoding.ts';

/** Blocks begin at multiples of this length, and fill whole multiples of it. */
export const NDB_BLOCK_ALIGNMENT = 64;
export const UNICODE_BLOCK_TRAILER_BYTE_LENGTH = 16;
/** The most bytes that one block can store. */
export const MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH = 8176;

/** The room in the file that a block of so many stored bytes takes, its trailer included. */
export function getUnicodeBlockAllocationByteLength(storedByteLength: number): number {
  const needed = storedByteLength + UNICODE_BLOCK_TRAILER_BYTE_LENGTH;
  return Math.ceil(needed / NDB_BLOCK_ALIGNMENT) * NDB_BLOCK_ALIGNMENT;
}

/** Where a block goes: its id, its place in the file and, if given, the memory that takes it. */
export interface BlockPlace {
  blockId: bigint;
  fileOffset: bigint;
  target?: Buffer;
}

/** Frames content as a block: the bytes, zeros up to the trailer, and the trailer. */
export function frameBlock(
  content: Uint8Array,
  {
    blockId,
    fileOffset,
    target = Buffer.alloc(getUnicodeBlockAllocationByteLength(content.length)),
  }: BlockPlace,
  { permute = false } = {},
): Uint8Array {
  const trailer = target.length - UNICODE_BLOCK_TRAILER_BYTE_LENGTH;
  target.set(content);
  target.fill(0, content.length, trailer);
  const stored = target.subarray(0, content.length);
  if (permute) permuteInPlace(stored);
  target.writeUInt16LE(content.length, trailer);
  target.writeUInt16LE(computeNdbPageSignature({ fileOffset, pageId: blockId }), trailer + 2);
  target.writeUInt32LE(computePstCrc32(stored), trailer + 4);
  target.writeBigUInt64LE(blockId, trailer + 8);
  return target;
}
