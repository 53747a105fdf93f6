import { get as getHttp, type IncomingHttpHeaders, type IncomingMessage } from 'node:http';
import { get as getHttps } from 'node:https';
import { PassThrough, pipeline, type Readable } from 'node:stream';
import { createGunzip } from 'node:zlib';

/** A body that has been silent this long is dead, as after a sleep. */
const idleTimeoutMs = 120_000;

export interface DownloadResponse {
  status: number;
  headers: IncomingHttpHeaders;
  data: Readable;
}

export interface DownloadRequestOptions {
  headers?: Readonly<Record<string, string>>;
  /** The time allowed until the response headers arrive. */
  timeoutMs: number;
  signal?: AbortSignal;
}

/** Sends one GET and resolves with any status; it never follows a redirect. */
export async function requestGzipDownloadStream(
  url: URL,
  options: DownloadRequestOptions,
): Promise<DownloadResponse> {
  const data = await send(url, options);
  const response = { status: data.statusCode ?? 0, headers: data.headers, data };
  const isSuccess = response.status >= 200 && response.status <= 299;
  return isSuccess ? { ...response, data: decodeHttpResponseStream(response) } : response;
}

async function send(
  url: URL,
  options: DownloadRequestOptions,
  agent?: false,
): Promise<IncomingMessage> {
  const { headers = {}, timeoutMs, signal } = options;
  const kept = Object.entries(headers).filter(([name]) => name.toLowerCase() !== 'accept-encoding');
  const request = (url.protocol === 'https:' ? getHttps : getHttp)(url, {
    headers: { ...Object.fromEntries(kept), 'Accept-Encoding': 'gzip' },
    signal,
    agent,
  });
  const timeOut = () => request.destroy(errorWithCode('The download timed out', 'ETIMEDOUT'));
  const timer = setTimeout(timeOut, timeoutMs);
  return new Promise<IncomingMessage>((resolve, reject) => {
    let hasResponse = false;
    const handleError = (error: NodeJS.ErrnoException) => {
      // The server may have closed a kept connection just as it was used again.
      const isStale = request.reusedSocket && error.code === 'ECONNRESET' && !hasResponse;
      if (isStale) resolve(send(url, options, false));
      else reject(error);
    };
    request.on('error', handleError).on('response', (response) => {
      hasResponse = true;
      request.setTimeout(idleTimeoutMs, timeOut);
      resolve(response);
    });
  }).finally(() => clearTimeout(timer));
}

export function decodeHttpResponseStream({ status, headers, data }: DownloadResponse): Readable {
  const encoding = (headers['content-encoding'] ?? '').trim().toLowerCase();
  // Some servers call an empty file compressed.
  const isEmpty = status === 204 || headers['content-length'] === '0';
  if (isEmpty || encoding === '' || encoding === 'identity') return data;
  // Failures reach the reader through the returned stream.
  const ignore = () => undefined;
  if (encoding === 'gzip') return pipeline(data, createGunzip(), ignore);
  data.destroy();
  const message = `Unsupported content encoding: ${encoding}`;
  return new PassThrough()
    .on('error', ignore)
    .destroy(errorWithCode(message, 'ERR_UNSUPPORTED_CONTENT_ENCODING'));
}

function errorWithCode(message: string, code: string): Error {
  return Object.assign(new Error(message), { code });
}
