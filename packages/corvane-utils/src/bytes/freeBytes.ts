/**
 * Frees the memory of bytes that nobody needs any more. In a long stream, the garbage collector would
 * let tens of megabytes pile up. Bytes that share their memory with others are left alone.
 */
export function freeBytes({ buffer, byteLength }: Uint8Array): void {
  if (buffer instanceof ArrayBuffer && buffer.byteLength === byteLength) buffer.transfer(0);
}
