/*
 * Runs stageAttachment on a source built from a plain stream and checks how a download ends: with
 * exactly the declared bytes, too few, too many, after a stall or by cancellation. stage returns
 * the bare value of the result, so bytes and errors are compared in the same way. Where a stream
 * is left unfinished, the tests also expect it to be destroyed.
 */
import { PassThrough, Readable } from 'node:stream';
import { ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createAttachmentSource } from './source/createAttachmentSource.ts';
import { StagingMemory, stageAttachment } from './stageMailAttachments.ts';

async function stage(stream: Readable, size: number, signal = new AbortController().signal) {
  const source = createAttachmentSource({
    attachment: { id: '1', name: 'plan.pdf', size },
    mail: {} as CoreApiMail,
    folderId: '7',
    signal,
    getMailAttachmentContentStream: async () => ok(stream),
  });
  return (await stageAttachment(source, signal, new StagingMemory())).value;
}

const streamOf = (...chunks: string[]) => Readable.from(chunks.map((text) => Buffer.from(text)));
const wrongSize = (reason: RegExp) => ({
  reason: expect.stringMatching(reason),
  retryBeforeWrite: {},
});

it('accepts exactly the declared size', async () => {
  expect(String(await stage(streamOf('ab', '', 'c'), 3))).toBe('abc');
  expect(await stage(streamOf(), 0)).toHaveLength(0);
  expect(await stage(streamOf('ab'), 3)).toMatchObject(wrongSize(/EOF/));
  // 2 ** 31 is one more than the largest accepted length, 0x7fffffff. It is refused before the
  // source is opened, so the empty stream plays no part.
  expect(await stage(streamOf(), 2 ** 31)).toMatchObject({ code: 'PST_WRITER_INVALID_MESSAGE' });

  // This stream is never ended, so the read can finish only by noticing that 4 bytes exceed the
  // declared 3.
  const endless = new PassThrough();
  endless.write('abcd');
  expect(await stage(endless, 3)).toMatchObject(wrongSize(/beyond/));
  expect(endless.destroyed).toBe(true);
});

it('fails a download that stalls for a minute, counted from its last chunk', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const stream = new PassThrough();
  const staged = stage(stream, 3);
  await vi.advanceTimersByTimeAsync(59_000);
  stream.write('a');
  // 118 seconds have passed in total, but just 59 since the chunk, so the download must still be
  // alive. The next 60 seconds take it past the limit.
  await vi.advanceTimersByTimeAsync(59_000);
  expect(stream.destroyed).toBe(false);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await staged).toMatchObject({
    reason: expect.stringMatching(/folderId=7: Failed to read attachment plan.pdf: .+ 60000 ms$/),
    retryBeforeWrite: {},
  });
});

it('stops waiting for a chunk when the export is cancelled', async () => {
  const cancelled = { code: 'DESKTOP_MAIL_EXPORT_CANCELLED' };
  expect(await stage(new PassThrough(), 3, AbortSignal.abort())).toMatchObject(cancelled);

  const controller = new AbortController();
  // read is called when a chunk is asked for, so the abort comes while the reader is already
  // waiting. No chunk ever follows to wake it.
  const stream = new Readable({ read: () => controller.abort() });
  expect(await stage(stream, 3, controller.signal)).toMatchObject(cancelled);
  expect(stream.destroyed).toBe(true);
});
