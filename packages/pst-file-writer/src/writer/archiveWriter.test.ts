/*
 * Runs `writePst` as a caller would and checks how failures spread. A mail with invalid content is
 * refused alone and the writer goes on, while a failed read or a misuse of the writer fails the
 * whole file, even if the callback returns ok. Further tests cover errors that come before the
 * callback runs, files abandoned halfway, and the smallest complete file. The first groups use a
 * sink that stores nothing; the last ones write a temporary file and read it back.
 */
import { readFileSync } from 'node:fs';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { describe, expect, it } from 'vitest';
import { FileSink } from '../../test-support/fileSink.ts';
import { memorySource } from '../../test-support/memorySource.ts';
import { NdbChecker } from '../../test-support/ndbChecker.ts';
import { ObjectChecker } from '../../test-support/objectChecker.ts';
import { temporaryFile } from '../../test-support/temporaryFile.ts';
import {
  type PstArchiveWriter,
  type PstAttachment,
  type PstMessage,
  type RandomAccessSink,
  type WritePstOptions,
  writePst,
} from '../index.ts';

/**
 * Accepts every write and keeps nothing, for tests that look only at Results.
 */
const nowhere: RandomAccessSink = { write: async () => ok() };
const options: WritePstOptions = {
  sink: nowhere,
  store: { displayName: 'Archive' },
  // The key has 16 bytes; a later test shows that 15 are refused.
  createStoreRecordKey: () => ok(new Uint8Array(16).fill(0xff)),
};
const mail: PstMessage = { subject: 'Hello', attachments: [] };
/**
 * Cannot be opened. The cases with an impossible length build on it, so their refusal has to come
 * from the length and not from the content.
 */
const broken = { byteLength: 5, open: async () => err({ code: 'http:503', reason: 'Busy.' }) };
/**
 * The given fields replace those of a valid attachment, so each case differs from it only in what
 * it tests.
 */
const withAttachment = (attachment: Partial<PstAttachment>): PstMessage => {
  const ordinary: PstAttachment = { kind: 'ordinary', source: memorySource(Buffer.from('abc')) };
  return { ...mail, attachments: [Object.assign(ordinary, attachment)] };
};
/**
 * Makes one inline image for each content id; repeating an id gives two images of one name.
 */
const withImages = (htmlBody: string | undefined, ...contentIds: string[]): PstMessage => ({
  ...mail,
  htmlBody,
  attachments: contentIds.map((contentId) => ({
    kind: 'inline-image',
    mimeType: 'IMAGE/png',
    contentId,
    source: memorySource(Buffer.of(1)),
  })),
});

describe('a mail that cannot be stored', () => {
  // Some cases sit right at a limit: the early time is one millisecond before 1601, and 2 ** 31 is
  // one byte more than a signed 32-bit length can hold. `JSON.parse` returns `any`, which lets a
  // numeric subject past the type checker.
  it.each<[string, PstMessage]>([
    ['an impossible time', { ...mail, sentAt: new Date(Number.NaN) }],
    ['a time before 1601', { ...mail, receivedAt: new Date('1600-12-31T23:59:59.999Z') }],
    ['a media type with a parameter', withAttachment({ mimeType: 'text/plain; charset=x' })],
    ['an impossible length', withAttachment({ source: { ...broken, byteLength: 1.5 } })],
    ['an attachment of 2 GB', withAttachment({ source: { ...broken, byteLength: 2 ** 31 } })],
    ['an image without HTML', withImages(undefined, 'a')],
    ['two images of one name', withImages('<p>', 'a', 'b', 'a')],
    ['an image with a blank in its name', withImages('<p>', 'a b')],
    ['a subject that is no text', JSON.parse('{ "subject": 5, "attachments": [] }')],
  ])('is refused for %s, and the next one follows', async (_, odd) => {
    let writtenByteLength = 0;
    const write: RandomAccessSink['write'] = async (bytes) => {
      writtenByteLength += bytes.length;
      return ok();
    };
    const written = await writePst({ ...options, sink: { write } }, async (writer) => {
      const refused = await writer.addMessage(writer.root, odd);
      expect(refused.value).toMatchObject({ code: 'PST_WRITER_INVALID_MESSAGE' });
      // Checked inside the callback, because completing the file writes bytes in any case.
      expect(writtenByteLength).toBe(0);
      return writer.addMessage(writer.root, mail);
    });
    // Only the second mail counts; the refused one leaves no trace in the result.
    expect(written.value).toMatchObject({ messageCount: 1 });
  });
});

describe('the whole file fails, also when the caller ignores the failure,', () => {
  it.each<[string, RegExp, (writer: PstArchiveWriter) => unknown]>([
    [
      'when an attachment cannot be read',
      /source open failed/,
      (writer) => writer.addMessage(writer.root, withAttachment({ source: broken })),
    ],
    [
      'when an empty attachment has bytes',
      /beyond its declared length/,
      (writer) => {
        // The source yields one byte although it declares none, so the writer has to read even an
        // empty attachment to notice.
        const source = { ...memorySource(Buffer.of(1)), byteLength: 0 };
        return writer.addMessage(writer.root, withAttachment({ source }));
      },
    ],
    [
      'when two mails come at once',
      /only one in-flight/,
      (writer) => Promise.all([1, 2].map(() => writer.addMessage(writer.root, mail))),
    ],
    [
      'when the last mail is not awaited',
      /returned before addMessage completed/,
      (writer) => {
        // The braces drop the promise, so `run` has nothing to await and the callback returns
        // while the mail is still being added.
        writer.addMessage(writer.root, mail);
      },
    ],
    [
      'when a folder belongs to another file',
      /different PST Writer/,
      (writer) => writePst(options, async (other) => writer.addMessage(other.root, mail)),
    ],
  ])('%s', async (_, reason, run) => {
    // The result of `run` is ignored and the callback reports success, so the failure can come
    // only from what the writer itself remembers.
    const written = await writePst(options, async (writer) => {
      await run(writer);
      return ok();
    });
    expect(written.value).toMatchObject({ reason: expect.stringMatching(reason) });
  });
});

it.each<[string, Partial<WritePstOptions>]>([
  ['PST_WRITER_INVALID_DISPLAY_NAME', { store: { displayName: 'Half \ud83d' } }],
  ['PST_WRITER_STORE_KEY_CREATE_FAILED', { createStoreRecordKey: () => ok(new Uint8Array(15)) }],
])('%s comes before anything is written', async (code, changes) => {
  // The callback throws, so the expected code can arrive only if it was not called.
  const written = await writePst({ ...options, ...changes }, () => {
    throw new Error('called');
  });
  expect(written.value).toMatchObject({ code });
});

describe('a file that was not finished', () => {
  // At 3,000,000 bytes it fills more than two segments of about 1 MB, so writes reach the sink
  // before the file is given up.
  const large = withAttachment({ source: memorySource(Buffer.alloc(3_000_000, 7)) });

  it.each<[string, (writer: PstArchiveWriter) => Promise<EitherResult<unknown>>]>([
    ['given up', async () => err({ code: 'CANCELLED', reason: 'Cancelled.' })],
    ['ended by an exception', () => Promise.reject(new Error('crashed'))],
  ])('has no header when it was %s', async (_, end) => {
    const path = temporaryFile();
    const sink = await FileSink.create(path);
    // Kept outside the callback in order to try the writer after its time is over.
    let lateWriter: PstArchiveWriter | undefined;
    const writing = writePst({ ...options, sink }, async (writer) => {
      lateWriter = writer;
      await writer.addMessage(writer.root, large);
      return end(writer);
    });
    // Giving up yields an error Result, whereas a rejection is accepted only if it carries the
    // callback's own exception.
    await writing.catch((error) => expect(error).toMatchObject({ message: 'crashed' }));
    // Closing would fail if a write were still under way.
    await sink.close();
    // The header belongs at offset 0 and is written last, so the first 0x4400 bytes, 17,408 in
    // decimal, must still be zero although mail data already stands behind them.
    expect(
      readFileSync(path)
        .subarray(0, 0x4400)
        .every((byte) => byte === 0),
    ).toBe(true);
    const late = await lateWriter?.addMessage(lateWriter.root, mail);
    expect(late?.value).toMatchObject({ reason: expect.stringMatching(/inside its active/) });
  });
});

it('a file without folders and mails is whole, too', async () => {
  const path = temporaryFile();
  const sink = await FileSink.create(path);
  const written = await writePst({ ...options, sink }, async () => ok());
  await sink.close();
  // Even without content the file has one full stretch: 17,408 bytes in front of it plus 496 × 8 ×
  // 64 = 253,952 make 271,360.
  expect(written.value).toEqual({ byteLength: 271_360, folderCount: 0, messageCount: 0 });
  const file = new NdbChecker(path).checkAll();
  new ObjectChecker(file).checkAll();
  file.close();
  // Compared with an empty list, so that a failing test shows the problems found.
  expect(file.problems).toEqual([]);
});
