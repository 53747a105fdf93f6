/*
 * Downloads an update package and checks it against the size and digest that the feed publishes.
 * `fetchFromFeed` follows redirects itself and hands over the first successful response;
 * `downloadPackage` then hashes, counts and reports each chunk on its way to the file. The verdict
 * comes after the last byte is written, so on an exception the caller may find a partial or wrong
 * file at the path.
 */
import { createHash } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';
import type { UpdateProgress } from '#common/bridge/updater.ts';

const progressIntervalMs = 100;
const maxRedirects = 5;

/** Requests a file of the update feed. It becomes code that runs here, so it has to come over TLS. */
export async function fetchFromFeed(url: URL, signal: AbortSignal): Promise<Response> {
  let target = url;
  // Five redirects make up to six requests.
  for (let redirects = 0; redirects <= maxRedirects; redirects++) {
    assertSecure(target);
    // Left to itself, `fetch` would follow a redirect before `assertSecure` had seen where it
    // leads.
    const response = await fetch(target, { signal, redirect: 'manual' });
    if (response.ok) return response;
    const location = response.headers.get('location');
    await response.body?.cancel();
    if (response.status < 300 || response.status > 399 || !location) {
      throw new Error(
        `Cannot download "${url}", status ${response.status}: ${response.statusText}`,
      );
    }
    // A relative location is resolved against the address that sent it, not the first one.
    target = new URL(location, target);
  }
  throw new Error(`Cannot download "${url}": it redirects too often`);
}

/** Streams a package into a file, and throws unless it has the published size and digest. */
export async function downloadPackage(
  { url, size, sha256 }: { url: URL; size: number; sha256: string },
  path: string,
  { signal, onProgress }: { signal: AbortSignal; onProgress(progress: UpdateProgress): void },
): Promise<void> {
  const startedAt = performance.now();
  const { body } = await fetchFromFeed(url, signal);
  const digest = createHash('sha256');
  let transferred = 0;
  // Makes the first chunk report at once, whatever the clock says.
  let reportedAt = Number.NEGATIVE_INFINITY;

  async function* measure() {
    for await (const chunk of body ?? []) {
      transferred += chunk.length;
      // Stops a body that is longer than published. The count already exceeds `size`, so the check
      // after the pipeline fails.
      if (transferred > size) break;
      digest.update(chunk);
      const now = performance.now();
      if (now - reportedAt >= progressIntervalMs || transferred === size) {
        reportedAt = now;
        const bytesPerSecond = Math.round((transferred * 1000) / (now - startedAt));
        onProgress({
          bytesPerSecond,
          percent: (transferred * 100) / size,
          transferred,
          total: size,
        });
      }
      yield chunk;
    }
  }
  await pipeline(measure, createWriteStream(path, { mode: 0o600 }), { signal });

  if (transferred !== size || digest.digest('hex') !== sha256) {
    const message = `The package differs from what the feed publishes (${transferred} of ${size} bytes)`;
    throw Object.assign(new Error(message), { code: 'ERR_CHECKSUM_MISMATCH' });
  }
}

function assertSecure({ protocol, hostname, origin }: URL): void {
  // Plain HTTP passes for the literal loopback address only; "localhost" is refused.
  if (protocol === 'https:' || (protocol === 'http:' && hostname === '127.0.0.1')) return;
  const message = `Updates are not loaded from ${origin} without TLS`;
  throw Object.assign(new Error(message), { code: 'ERR_UPDATER_INSECURE_FEED' });
}
