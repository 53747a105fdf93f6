/*
 * Downloads a URL for an account and hands the body to a saver. The address is resolved against
 * the account's API host first, but the request is made only when the saver calls `getStream`.
 * Each hop of a redirect then decides anew whether it carries the token. Failures travel as error
 * results, and once the account's signal is aborted they all become the same one.
 */
import type { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { AccessTokenManager } from 'corvane-httpclient';
import {
  downloadRequestError,
  followRedirects,
  parseDownloadUrl,
  rejectResponse,
} from './followRedirects.ts';
import { type DownloadResponse, requestGzipDownloadStream } from './requestGzipDownloadStream.ts';
import type { DownloadControl, StreamSaver } from './savers.ts';
import { withAccessToken } from './withAccessToken.ts';

/**
 * Given to each request separately, so a redirect or a renewed token starts with the full 30
 * seconds.
 */
const timeoutMs = 30_000;

export interface DownloadAccount {
  /**
   * Its abort ends running requests and refuses new ones.
   */
  lifecycleSignal: AbortSignal;
  accessTokenManager: AccessTokenManager;
  serverInfo: { apiHost: string };
  userAgent: string;
}

const disposed = err({
  code: GlobalErrCode.DESKTOP_ACCOUNT_INSTANCE_NOT_REGISTERED,
  reason: 'Download account has been disposed',
});

/** Fetches a URL for an account. Only requests to `apiOrigin` carry its token. */
export function getDownloadResponse(
  { lifecycleSignal: signal, accessTokenManager, userAgent }: Omit<DownloadAccount, 'serverInfo'>,
  url: URL,
  apiOrigin: string,
): Promise<EitherResult<DownloadResponse>> {
  async function send(target: URL, token?: string): Promise<EitherResult<DownloadResponse>> {
    // Checked again here, as the account may have gone while the token was being fetched.
    if (signal.aborted) return disposed;
    const headers = {
      'User-Agent': userAgent,
      ...(token !== undefined && { Authorization: `Bearer ${token}` }),
    };
    try {
      const response = await requestGzipDownloadStream(target, { headers, timeoutMs, signal });
      // A 401 has to become an error for `withAccessToken` to notice it. Other statuses pass, as
      // `followRedirects` still needs to see the redirects.
      return response.status === 401 ? rejectResponse(response) : ok(response);
    } catch (exception) {
      // An abort makes the request throw as well; only the signal tells it from a network failure.
      return signal.aborted ? disposed : downloadRequestError('Download request failed', exception);
    }
  }

  return followRedirects(url, async (target) => {
    if (signal.aborted) return disposed;
    // The origin includes scheme and port, so the same host on another port gets no token.
    if (target.origin !== apiOrigin) return send(target);
    return withAccessToken(accessTokenManager, (token) => send(target, token));
  });
}

export async function getDownloadStream(
  account: Omit<DownloadAccount, 'serverInfo'>,
  url: URL,
  apiOrigin: string,
): Promise<EitherResult<Readable>> {
  return (await getDownloadResponse(account, url, apiOrigin)).applyOnOk(({ data }) => data);
}

/** Downloads web URLs on behalf of an account; a relative one lies on its API host. */
export function createAccountDownloadFile<Saved>({
  getAccount,
  saveStream,
}: {
  getAccount(accountId: string): Promise<EitherResult<DownloadAccount>>;
  saveStream: StreamSaver<Saved>;
}) {
  return async (download: {
    accountId: string;
    url: string;
    filename?: string;
    control?: DownloadControl;
  }): Promise<EitherResult<Saved>> => {
    const account = await getAccount(download.accountId);
    if (account.isErr()) return account;
    const { apiHost } = account.value.serverInfo;
    const api = parseDownloadUrl(apiHost, apiHost);
    if (api.isErr()) return api;
    const url = parseDownloadUrl(download.url, api.value.origin);
    if (url.isErr()) return url;
    return saveStream({
      control: download.control,
      filename: download.filename || (url.value.pathname.split('/').at(-1) ?? ''),
      // Each call makes a new request, so a saver can ask again after a stream has failed.
      getStream: () => getDownloadStream(account.value, url.value, api.value.origin),
    });
  };
}
