/*
 * Answers avatar requests from a cache that fills itself: on a miss it calls `fetchPicture` with
 * the key as the query, and simultaneous requests for one key share that download. Pictures are
 * stored, and so is the answer that there is none. A failed download gives undefined, which isn't
 * stored, so this request gets a 502 and the next one tries again.
 */
import { buffer } from 'node:stream/consumers';
import { ok } from 'corvane-err-utils';
import { LRUCache } from 'lru-cache';
import type { SchemeResponse } from '../../host/index.ts';
import { retryWithBackOff } from '../../utils/retryWithBackOff.ts';
import { type DownloadAccount, getDownloadResponse } from '../downloadFile/index.ts';

export type AvatarResolver = (avatar: {
  address: string;
  size: number;
  version?: string;
}) => Promise<SchemeResponse>;

type Picture = { body: Uint8Array | string; contentType: string; status?: number };

/** Most people have no picture, and Chromium would log an error for each 404. */
const noPicture: Picture = { status: 204, body: '', contentType: 'text/plain' };
const unavailable: Picture = { status: 502, body: 'Bad Gateway', contentType: 'text/plain' };

/** Fetches an account's avatars, and remembers for an hour who has one and who has none. */
export function createAvatarResolver(account: DownloadAccount): AvatarResolver {
  const { apiHost } = account.serverInfo;

  async function fetchPicture(query: string): Promise<Picture | undefined> {
    const url = new URL(`/attachment/downloadex?${query}`, apiHost);
    const response = await retryWithBackOff(
      async () => {
        const result = await getDownloadResponse(account, url, url.origin);
        // A 404 becomes a success without a value, so that it isn't retried as a failure and ends
        // as `noPicture`.
        return result.isErr() && result.value.code === 'http:404' ? ok() : result;
      },
      account.lifecycleSignal,
      0,
    );
    if (response.isErr()) return undefined;
    if (!response.value) return noPicture;
    const { data, headers } = response.value;
    const contentType = headers['content-type'] ?? '';
    if (contentType.startsWith('image/')) return { body: await buffer(data), contentType };
    // The body won't be read, so the stream is closed rather than left open.
    data.destroy();
    return noPicture;
  }

  const pictures = new LRUCache<string, Picture>({
    max: 2000,
    maxSize: 8 * 1024 * 1024,
    // lru-cache demands a positive size, so 1 is added in case a body has length 0; a body of 999
    // counts as 1000.
    sizeCalculation: ({ body }) => body.length + 1,
    ttl: 60 * 60_000,
    ignoreFetchAbort: true,
    fetchMethod: fetchPicture,
  });

  // Spellings of an address that differ only in case share an entry; sizes 40 and 80 of one
  // address are two.
  return async ({ address, size, version = '' }) => {
    const query = new URLSearchParams({ et: 'avatar', sw: `${size}`, e: address.toLowerCase() });
    // As a fragment, the version tells pictures apart here and isn't sent.
    return (await pictures.fetch(`${query}#${version}`).catch(() => undefined)) ?? unavailable;
  };
}
