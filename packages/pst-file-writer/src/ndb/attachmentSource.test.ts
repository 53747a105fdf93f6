/*
 * Runs consumeSource against in-memory async generators and checks how chunks are regrouped into
 * pieces, how a wrong declared length is refused, and how failures and early stops are reported.
 * The shared helper asks for four-byte pieces and reduces a run to the pieces seen and either 'ok'
 * or the error.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { describe, expect, it } from 'vitest';
import { consumeSource } from './attachmentSource.ts';

const consume = async (
  byteLength: number,
  chunks: () => AsyncIterable<EitherResult<Uint8Array>>,
) => {
  const pieces: string[] = [];
  const source = { byteLength, open: async () => ok(chunks()) };
  const result = await consumeSource(source, 4, async (piece) => {
    // Copied into a string at once, because the piece is valid only until this handler resolves.
    pieces.push(Buffer.from(piece).toString());
    return ok();
  });
  return { pieces, outcome: result.isErr() ? result.value : 'ok' };
};

async function* texts(...chunks: string[]) {
  for (const chunk of chunks) yield ok(Buffer.from(chunk));
}

describe('consumeSource', () => {
  it('cuts chunks of any size into whole pieces', async () => {
    // 2 + 0 + 9 + 1 + 1 = 13 bytes give three whole pieces and a rest of one; the empty chunk must
    // not count as the end.
    const { pieces, outcome } = await consume(13, () => texts('ab', '', 'cdefghijk', 'l', 'm'));
    expect(outcome).toBe('ok');
    expect(pieces).toEqual(['abcd', 'efgh', 'ijkl', 'm']);
  });

  it.each([
    ['fewer', 3, /reached EOF before/],
    ['more', 1, /beyond its declared length/],
  ])('refuses %s bytes than declared', async (_, declared, reason) => {
    const { outcome } = await consume(declared, () => texts('a', 'b'));
    expect(outcome).toMatchObject({
      code: 'PST_WRITER_INVALID_ATTACHMENT_SOURCE',
      reason: expect.stringMatching(reason),
    });
  });

  it('closes the source when it stops early, and names the operation that failed', async () => {
    let closed = false;
    const { outcome } = await consume(9, async function* () {
      try {
        yield ok(Buffer.from('a'));
        // Yielded, not thrown, so the generator stays suspended here and its finally block runs
        // only when the reader calls return().
        yield err({ code: 'http:503', reason: 'Busy.' });
      } finally {
        closed = true;
      }
    });
    expect(outcome).toMatchObject({
      code: 'PST_WRITER_ATTACHMENT_SOURCE_READ_FAILED',
      cause: { code: 'http:503' },
    });
    expect(closed).toBe(true);

    const broken = { byteLength: 1, open: () => Promise.reject('gone') };
    expect((await consumeSource(broken, 4, async () => ok())).value).toMatchObject({
      code: 'PST_WRITER_ATTACHMENT_SOURCE_OPEN_FAILED',
      cause: { cause: 'gone' },
    });
  });
});
