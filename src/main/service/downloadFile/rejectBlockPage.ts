/*
 * Reads the beginning of an HTML response to tell a block page from a real file, then either fails
 * or returns a stream that replays what was read, followed by the rest.
 */
import { Readable } from 'node:stream';
import { type EitherResult, err, keltoBlockedErrorCode, ok } from 'corvane-err-utils';
import { isKeltoBlockResponse } from 'corvane-httpclient';
import type { DownloadResponse } from './requestGzipDownloadStream.ts';

const longestBlockPage = 64 * 1024;

/**
 * The anti-bot gateway sends its page with status 200. Saved as the user's file, it would also be
 * kept for offline use.
 */
export async function rejectBlockPage(
  response: DownloadResponse,
): Promise<EitherResult<DownloadResponse>> {
  const { headers, data } = response;
  if (!headers['content-type']?.toLowerCase().startsWith('text/html')) return ok(response);
  // The same iterator is used again in `readAll`, so it must leave the stream open.
  const rest: AsyncIterator<Buffer> = data.iterator({ destroyOnReturn: false });
  const chunks: Buffer[] = [];
  let length = 0;
  // The limit is checked before each read, so 60 KB followed by a 16 KB chunk gives 76 KB, all of
  // it kept.
  while (length < longestBlockPage) {
    const next = await rest.next();
    if (next.done) break;
    chunks.push(next.value);
    length += next.value.length;
  }

  const start = Buffer.concat(chunks);
  const text = start.toString();
  if (isKeltoBlockResponse(text)) {
    data.destroy();
    return err({ code: keltoBlockedErrorCode(text), reason: 'The gateway blocked the download.' });
  }
  async function* readAll() {
    yield start;
    yield* { [Symbol.asyncIterator]: () => rest };
  }
  // Closing the new stream, even early, also ends the original, which the iterator would leave
  // open.
  const whole = Readable.from(readAll(), { objectMode: false }).on('close', () => data.destroy());
  return ok({ ...response, data: whole });
}
