import { once } from 'node:events';
import * as http from 'node:http';
import * as https from 'node:https';
import { text } from 'node:stream/consumers';
import { freeBytes } from 'corvane-utils';

/** A stream of a known size, in bytes. */
interface Content {
  chunks: AsyncIterable<Uint8Array>;
  size: number;
}

/**
 * Posts a file without holding it in memory. Resolves with any status, also when the server responds
 * before it has the whole file. The chunks are gone afterwards.
 */
export async function postContent(
  { url, headers }: { url: string; headers: Readonly<Record<string, string>> },
  { chunks, size }: Content,
  { onProgress, signal }: { onProgress: (sentBytes: number) => void; signal: AbortSignal },
): Promise<{ status: number; text: string }> {
  const request = (url.startsWith('https:') ? https : http).request(url, {
    method: 'POST',
    // A connection of its own: a kept one might be dead, and the file can't be sent twice.
    agent: false,
    // A server that refuses the file would else close the connection, and its response could be lost.
    headers: { ...headers, 'content-length': size, connection: 'keep-alive' },
    signal,
  });
  let hasResponse = false;
  const responding = once(request, 'response').then(([response]: http.IncomingMessage[]) => {
    hasResponse = true;
    return response;
  });
  // Its failure counts where it is awaited.
  responding.catch(() => undefined);
  try {
    let sentBytes = 0;
    for await (const chunk of chunks) {
      if (hasResponse) break;
      sentBytes += chunk.length;
      const isReady = request.write(chunk, () => freeBytes(chunk));
      if (!isReady) await Promise.race([once(request, 'drain'), responding]);
      onProgress(sentBytes);
    }
    if (!hasResponse) request.end();
    const response = await responding;
    if (!response) throw new Error('no response');
    return { status: response.statusCode ?? 0, text: await text(response) };
  } finally {
    request.destroy();
  }
}
