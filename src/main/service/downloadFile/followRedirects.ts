/*
 * Follows a redirect chain by hand, one request per hop, until a response has status 200 or the
 * chain fails. The caller's `send` makes each request. Every later target must pass
 * `parseDownloadUrl`, whereas `firstUrl` is used as given. A response that is left behind is
 * drained first, and a 200 still has to pass the block page check before the caller gets it.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { redirectStatuses } from '../../utils/redirectStatuses.ts';
import { rejectBlockPage } from './rejectBlockPage.ts';
import type { DownloadResponse } from './requestGzipDownloadStream.ts';

const maxRedirects = 10;

export function downloadRequestError(reason: string, cause?: unknown) {
  const code = GlobalErrCode.DOWNLOAD_FILE_REQUEST_ERROR;
  // Without a cause the spread adds nothing, so the error has no `cause` key at all.
  return err({ code, reason, ...(cause !== undefined && { cause }) });
}

export function parseDownloadUrl(text: string, base: string): EitherResult<URL> {
  const url = URL.parse(text, base);
  if (!url) return downloadRequestError('Invalid download URL or account API origin');
  if (['http:', 'https:'].includes(url.protocol) && !url.username && !url.password) return ok(url);
  return downloadRequestError('Download requires an HTTP URL without embedded credentials');
}

/** A body that nobody reads would keep the connection. */
function discardBody({ data }: DownloadResponse): void {
  // The listener is needed because a stream error that nobody handles is thrown, and here the body
  // no longer matters.
  data.on('error', () => undefined).resume();
}

export function rejectResponse(response: DownloadResponse) {
  discardBody(response);
  const { status: httpStatus } = response;
  const reason = 'Download response was not successful';
  return err({ code: `http:${httpStatus}`, reason, httpStatus });
}

/** Resolves to the first response with status 200. `send` chooses the credentials for every hop. */
export async function followRedirects(
  firstUrl: URL,
  send: (url: URL) => Promise<EitherResult<DownloadResponse>>,
): Promise<EitherResult<DownloadResponse>> {
  let target = firstUrl;
  // The first request is not a redirect, so `<=` allows 11 calls of `send` for 10 redirects; an
  // eleventh redirect ends in the error below.
  for (let redirects = 0; redirects <= maxRedirects; redirects += 1) {
    const response = await send(target);
    if (response.isErr()) return response;
    if (response.value.status === 200) {
      return rejectBlockPage(response.value).catch((exception) =>
        downloadRequestError('Download request failed', exception),
      );
    }
    const { status, headers } = response.value;
    if (!redirectStatuses.has(status) || !headers.location) return rejectResponse(response.value);
    discardBody(response.value);
    // A relative location is resolved against the current hop, not the first URL: `../b` received
    // at `/x/y/z` leads to `/x/b`.
    const next = parseDownloadUrl(headers.location, target.href);
    if (next.isErr()) return next;
    target = next.value;
  }
  return downloadRequestError('Too many download redirects');
}
