/*
 * Serves bytes from memory as an attachment; 150,000 bytes arrive as views of 65,536, 65,536 and
 * 18,928 bytes, and each open starts afresh.
 */
import { ok } from 'corvane-err-utils';
import type { AttachmentSource } from '../src/ndb/attachmentSource.ts';

/** Bytes as an attachment that arrives in chunks. */
export function memorySource(bytes: Uint8Array, chunkByteLength = 64 * 1024): AttachmentSource {
  async function* chunks() {
    for (let start = 0; start < bytes.length; start += chunkByteLength) {
      yield ok(bytes.subarray(start, start + chunkByteLength));
    }
  }
  return { byteLength: bytes.length, open: async () => ok(chunks()) };
}
