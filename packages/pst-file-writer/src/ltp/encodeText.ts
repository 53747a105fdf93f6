import { type EitherResult, ok } from 'corvane-err-utils';
import type { AttachmentSource } from '../ndb/attachmentSource.ts';

/** Up to this length a text is encoded at once, within a few milliseconds. */
const SLICE_LENGTH = 2 ** 20;

/**
 * Encodes a text for storage. A very long one becomes a source that encodes it slice by slice while
 * it is written, so that it neither doubles its memory nor holds up the event loop.
 */
export function encodeText(
  text: string,
  encoding: 'utf16le' | 'utf8',
): Uint8Array | AttachmentSource {
  if (text.length <= SLICE_LENGTH) return Buffer.from(text, encoding);
  return {
    byteLength: Buffer.byteLength(text, encoding),
    open: async () => ok(encodeSlices(text, encoding)),
  };
}

async function* encodeSlices(
  text: string,
  encoding: 'utf16le' | 'utf8',
): AsyncGenerator<EitherResult<Uint8Array>> {
  let start = 0;
  while (start < text.length) {
    let end = Math.min(start + SLICE_LENGTH, text.length);
    if (!text.slice(start, end).isWellFormed()) end--;
    yield ok(Buffer.from(text.slice(start, end), encoding));
    start = end;
  }
}
