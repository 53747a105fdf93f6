import { type HttpFailureKind, HttpRequestError } from './httpRequestError.ts';
import type { HttpResponse, HttpResponseHeaders } from './httpResponse.ts';

export interface HttpRequest {
  method: string;
  /** An absolute URL. */
  url: string;
  headers?: Record<string, string>;
  /** A file on disk travels as a stream when it comes as a file-backed blob (`openAsBlob`). */
  body?: RequestInit['body'];
  /** Milliseconds until the whole response must have arrived; no limit when absent. */
  timeout?: number;
  signal?: AbortSignal;
  /** Whether a page's request carries the page's cookies for that URL. */
  withCredentials?: boolean;
  /**
   * A page's browser sends only one request for a URL at a time, unless it must not store the
   * response.
   */
  cache?: 'no-store';
  /** JSON when absent: the body is then parsed, or given as text where it is no JSON. */
  responseType?: HttpResponseType;
}

export type HttpFetchInit = Pick<HttpRequest, 'method' | 'headers' | 'body' | 'cache'> & {
  signal: AbortSignal;
  credentials: 'include' | 'omit';
  duplex?: 'half';
};

type FetchedResponse = Pick<Response, 'ok' | 'status' | 'url' | 'text' | 'blob' | 'arrayBuffer'> & {
  headers: HttpResponseHeaders;
};

export type HttpFetch = (url: string, init: HttpFetchInit) => Promise<FetchedResponse>;

let fetchResponse: HttpFetch = (url, init) => fetch(url, init);

/** Replaces `fetch` for all requests of this process. */
export function setHttpFetch(replacement: HttpFetch): void {
  fetchResponse = replacement;
}

export type HttpResponseType = 'json' | 'text' | 'blob' | 'arraybuffer';

/** Sends one request and reads its response; throws an `HttpRequestError` for all but a success. */
export async function sendHttpRequest(request: HttpRequest): Promise<HttpResponse> {
  const { url, timeout, signal, withCredentials = false, responseType = 'json' } = request;
  // One controller per request, with its listener taken off again: `AbortSignal.any` would leave
  // a trace of every request on the signal that lives as long as the account.
  const ended = new AbortController();
  const end = (kind: HttpFailureKind) => ended.abort(kind);
  const cancel = () => end('cancelled');
  const timer = timeout === undefined ? undefined : setTimeout(end, timeout, 'timeout');
  signal?.addEventListener('abort', cancel);
  if (signal?.aborted) cancel();

  let response: FetchedResponse | undefined;
  let reply: HttpResponse;
  try {
    response = await fetchResponse(url, {
      method: request.method,
      headers: request.headers,
      body: request.body,
      cache: request.cache,
      ...(request.body instanceof ReadableStream && { duplex: 'half' }),
      credentials: withCredentials ? 'include' : 'omit',
      signal: ended.signal,
    });
    reply = await readResponse(response, responseType);
  } catch (exception) {
    throw failureOf(exception, ended.signal, response?.status);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', cancel);
  }
  if (response.ok) return reply;
  throw new HttpRequestError('status', `The response has the status ${reply.status}`, {
    code: 'ERR_BAD_STATUS',
    httpStatus: reply.status,
    response: reply,
  });
}

async function readResponse(
  response: FetchedResponse,
  type: HttpResponseType,
): Promise<HttpResponse> {
  const { status, url, headers } = response;
  return { status, url, headers, ...(await readBody(response, type)) };
}

async function readBody(
  response: FetchedResponse,
  type: HttpResponseType,
): Promise<Pick<HttpResponse, 'body' | 'isText'>> {
  if (type === 'blob') return { body: await response.blob(), isText: false };
  if (type === 'arraybuffer') return { body: await response.arrayBuffer(), isText: false };
  const text = await response.text();
  if (type === 'text') return { body: text, isText: true };
  if (text === '') return { body: undefined, isText: false };
  try {
    return { body: JSON.parse(text), isText: false };
  } catch {
    return { body: text, isText: true };
  }
}

function failureOf(exception: unknown, ended: AbortSignal, httpStatus?: number): HttpRequestError {
  if (ended.reason === 'timeout') {
    return new HttpRequestError('timeout', 'No answer in time', { code: 'ETIMEDOUT', httpStatus });
  }
  if (ended.reason === 'cancelled') {
    return new HttpRequestError('cancelled', 'The request was cancelled', { code: 'ABORT_ERR' });
  }
  const { code, message } = systemError(exception);
  const kind = timeoutCodes.has(code) ? 'timeout' : 'network';
  return new HttpRequestError(kind, message, { code, httpStatus });
}

const timeoutCodes: ReadonlySet<string> = new Set([
  'ETIMEDOUT',
  'UND_ERR_CONNECT_TIMEOUT',
  'UND_ERR_HEADERS_TIMEOUT',
  'UND_ERR_BODY_TIMEOUT',
]);

/** `fetch` only says that it failed; what happened stands in the cause. */
function systemError(exception: unknown): { code: string; message: string } {
  const message = exception instanceof Error ? exception.message : String(exception);
  const cause = exception instanceof Error ? exception.cause : undefined;
  if (!(cause instanceof Error)) return { code: 'ERR_NETWORK', message };
  const code = 'code' in cause && typeof cause.code === 'string' ? cause.code : 'ERR_NETWORK';
  return { code, message: cause.message ? `${message}: ${cause.message}` : message };
}
