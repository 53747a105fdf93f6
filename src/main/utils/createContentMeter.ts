import { createHash } from 'node:crypto';
import { Transform } from 'node:stream';

export interface MeasuredContent {
  /** SHA-256, in lower-case hexadecimal. */
  contentHash: string;
  byteSize: number;
}

/** A pass-through stream that measures its content. The result exists once the input has ended. */
export function createContentMeter() {
  const digest = createHash('sha256');
  let byteSize = 0;
  let measured: MeasuredContent | undefined;
  const stream = new Transform({
    transform(chunk: Buffer, _encoding, done) {
      digest.update(chunk);
      byteSize += chunk.length;
      done(null, chunk);
    },
    flush(done) {
      measured = { contentHash: digest.digest('hex'), byteSize };
      done();
    },
  });
  return { stream, getResult: () => measured };
}
