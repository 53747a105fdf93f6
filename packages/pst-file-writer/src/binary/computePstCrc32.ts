import { crc32 } from 'node:zlib';

/**
 * The checksum of every PST structure: CRC-32 with the register starting at 0 and no inversion at
 * the end. The platform's CRC-32 inverts at both ends, which the two inversions here undo.
 */
export function computePstCrc32(bytes: Uint8Array): number {
  return ~crc32(bytes, 0xffffffff) >>> 0;
}
