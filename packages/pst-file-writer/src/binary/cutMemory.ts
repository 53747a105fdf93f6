const SHARED_BYTE_LENGTH = 64 * 1024;
let shared = new ArrayBuffer(SHARED_BYTE_LENGTH);
let usedByteLength = 0;

/**
 * Returns zeroed memory, cut from a shared buffer: an export makes millions of small structures,
 * and a buffer of its own for each would cost more than the structure.
 */
export function cutMemory(byteLength: number): { buffer: ArrayBuffer; start: number } {
  if (byteLength > SHARED_BYTE_LENGTH / 4) return { buffer: new ArrayBuffer(byteLength), start: 0 };
  if (usedByteLength + byteLength > SHARED_BYTE_LENGTH) {
    shared = new ArrayBuffer(SHARED_BYTE_LENGTH);
    usedByteLength = 0;
  }
  const start = usedByteLength;
  usedByteLength += byteLength;
  return { buffer: shared, start };
}
