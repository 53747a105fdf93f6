import { Readable } from 'node:stream';
import { deserializeResult, err, ok } from 'corvane-err-utils';
import { afterEach, expect, it, vi } from 'vitest';
import { createEditorClipboardFragment } from './editorClipboardFragment.ts';
import { imageMime } from './imageMime.ts';
import {
  createReadEditorImage,
  MAX_BYTES,
  readAttachmentImage,
  readImageStream,
} from './readImage.ts';

/**
 * Latin-1 turns each character into one byte, so '\x89' stays one byte where UTF-8 would write
 * two. The zero padding sets the total length that the AVIF and icon checks compare.
 */
const bytes = (text: string, length = text.length) =>
  Buffer.from(text.padEnd(length, '\0'), 'latin1');
const png = '\x89PNG\r\n\x1a\n';
const unavailable = async () => err({ code: 'NONE', reason: 'None' });

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// The lengths sit on the borders. The first AVIF box claims 20 bytes and needs a 21st after it,
// while the next claims 16 and has nothing behind it. Two icon entries end at 6 + 2 * 16 = 38, so
// 39 bytes pass and 38 do not.
it.each([
  [bytes('RIFF....WEBP'), 'image/webp'],
  [bytes('\0\0\0\x14ftypmif1\0\0\0\0avif', 21), 'image/avif'],
  [bytes('\0\0\0\x10ftypavif', 16), undefined],
  [bytes('\0\0\x01\0\x02\0', 39), 'image/x-icon'],
  [bytes('\0\0\x01\0\x02\0', 38), undefined],
  [bytes(' <?xml version="1.0"?><svg a="&own;"><g/></svg>'), 'image/svg+xml'],
  [bytes('<svg/><svg/>'), undefined],
  [bytes('<html><svg/></html>'), undefined],
])('recognizes the image type (%#)', (data, type) => expect(imageMime(data)).toBe(type));

it('reads an image up to the size limit and the time limit', async () => {
  const read = (size: number) =>
    readImageStream(
      Readable.from([bytes(png), Buffer.alloc(size - png.length)]),
      new AbortController().signal,
    );
  expect((await read(MAX_BYTES)).isOk()).toBe(true);
  expect((await read(MAX_BYTES + 1)).value).toMatchObject({ code: 'EDITOR_COPY_IMAGE_TOO_LARGE' });

  vi.useFakeTimers();
  // This stream neither delivers a chunk nor ends, so nothing but the timer can finish the read.
  const stream = new Readable({ read: () => undefined });
  const stalled = readAttachmentImage('src', async () => ok({ stream }));
  await vi.advanceTimersByTimeAsync(30_000);
  expect((await stalled).value).toMatchObject({ code: 'TIMEOUT' });
  expect(stream.destroyed).toBe(true);
});

// An empty list means that fetch is not called at all, and null means a request without a token.
// Another host, a repeated address or one the account does not own stops a marked attachment URL
// before it is sent.
it.each([
  ['https://mail.test/attachment/download?__corvane_editor=v1.a%40b&e=a%40b', ['Bearer token']],
  ['https://evil.test/attachment/download?__corvane_editor=v1.a%40b&e=a%40b', []],
  ['https://mail.test/attachment/download?__corvane_editor=v1.a%40b&e=a%40b&e=c%40d', []],
  ['https://mail.test/attachment/download?__corvane_editor=v1.a%40b&e=c%40d', []],
  ['https://mail.test/other?__corvane_editor=v1.a%40b&e=a%40b', [null]],
  ['file:///etc/passwd', []],
])('sends the token only for images of the account: %s', async (url, sentTokens) => {
  const request = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response(bytes(png)));
  const account = {
    lifecycleSignal: new AbortController().signal,
    serverInfo: { apiHost: 'https://mail.test/api' },
    ownsEmail: (email: string) => email === 'a@b',
    accessTokenManager: { getAccessToken: async () => ok('token') },
  };
  const read = createReadEditorImage({
    getAccount: async () => ok(account),
    resolveAttachment: unavailable,
  });
  expect((await read(url)).isOk()).toBe(sentTokens.length > 0);
  expect(
    request.mock.calls.map(([, init]) => new Headers(init?.headers).get('authorization')),
  ).toEqual(sentTokens);
});

it('writes only for the latest copy of the same page, within a minute', async () => {
  vi.useFakeTimers();
  const clipboard = {
    formats: async () => [],
    read: async () => undefined,
    write: vi.fn(async () => undefined),
  };
  const { api: methods } = createEditorClipboardFragment({
    clipboard,
    getAccount: unavailable,
    resolveAttachment: unavailable,
  });
  const from = (id: number) => ({ sender: { id } }) as Parameters<typeof methods.begin>[0];
  const writes = async (id: number, token: string) =>
    deserializeResult(await methods.write(from(id), token, '<b>a</b>', 'a')).isOk();

  const first = await methods.begin(from(1));
  const second = await methods.begin(from(1));
  vi.advanceTimersByTime(60_000);
  // The calls run in this order: a token replaced by a later begin, the right token from another
  // page, the valid write at exactly 60,000 ms, and the same token again. The two refusals leave
  // the pending copy usable, but the success uses it up.
  expect([
    await writes(1, first),
    await writes(2, second),
    await writes(1, second),
    await writes(1, second),
  ]).toEqual([false, false, true, false]);
  const late = await methods.begin(from(1));
  vi.advanceTimersByTime(60_001);
  expect(await writes(1, late)).toBe(false);
  expect(clipboard.write).toHaveBeenCalledExactlyOnceWith({
    'text/html': '<b>a</b>',
    'text/plain': 'a',
  });
});
