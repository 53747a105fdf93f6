import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type AccessTokenManager,
  HttpRequestError,
  normalizeUnknownError,
  requestWithRetry,
  sendHttpRequest,
  withoutQuery,
} from 'corvane-httpclient';
import { z } from 'zod';

/** How much longer than the server the client waits. */
const clientGraceMs = 5000;
const callbackName = 'onPush';

const pushResponse = z.object({ events: z.array(z.string()).default([]) });
export type PushResponse = z.output<typeof pushResponse>;

/** The outcome of one long poll. */
export interface SubscribeApiLog {
  api: string;
  /** The parameters, without credentials. */
  params: string;
  success: boolean;
  time: number;
  msg?: string;
}

export interface PushRound {
  eventSubscriptions: string[];
  /** How long the server may hold the request, in milliseconds. */
  timeout: number;
  signal?: AbortSignal;
}

type LogSubscribeApi = (record: SubscribeApiLog) => void;

/** One long poll against older servers, which reply with JSONP. The reply is parsed, never run. */
export function waitNextHTTPPush({
  pollingUrl,
  appName,
  sessionId,
  account,
  logSubscribeApi,
  ...round
}: PushRound & {
  pollingUrl: string;
  appName: string;
  sessionId: string;
  account: string;
  logSubscribeApi?: LogSubscribeApi;
}): Promise<EitherResult<PushResponse>> {
  const { eventSubscriptions, timeout } = round;
  const url = new URL(pollingUrl);
  const data = { appname: appName, sessionId, account, eventSubscriptions };
  url.searchParams.append('data', JSON.stringify(data));
  url.searchParams.append('timeout', `${timeout}`);
  url.searchParams.append('callback', callbackName);
  return poll(url, {}, round, logSubscribeApi);
}

/** The long poll of newer servers, authenticated by the access token. */
export function createHttpPushV2({
  accessTokenManager,
  apiOrigin,
  logSubscribeApi,
}: {
  accessTokenManager: AccessTokenManager;
  apiOrigin: string;
  logSubscribeApi?: LogSubscribeApi;
}) {
  return {
    waitNextHTTPPush(round: PushRound): Promise<EitherResult<PushResponse>> {
      const url = new URL('/push/v2/wait', apiOrigin);
      url.searchParams.append('eventSubscriptions', JSON.stringify(round.eventSubscriptions));
      url.searchParams.append('timeout', `${round.timeout}`);
      return requestWithRetry<string, PushResponse, BasicError>({
        prepare: () => accessTokenManager.getAccessToken(),
        prepareOnRetry: (refused) => accessTokenManager.refreshAccessToken(refused),
        shouldRetryPrepare: () => false,
        async request(token) {
          const headers = { authorization: `Bearer ${token}` };
          const result = await poll(url, headers, round, logSubscribeApi);
          return { result, shouldRetry: result.isErr() && result.value.httpStatus === 401 };
        },
      });
    },
  };
}

async function poll(
  url: URL,
  headers: Record<string, string>,
  { eventSubscriptions, timeout, signal }: PushRound,
  logSubscribeApi?: LogSubscribeApi,
): Promise<EitherResult<PushResponse>> {
  // A request that starts in a later task does not keep the page's loading indicator spinning.
  await new Promise((resolve) => setTimeout(resolve, 1));
  const startedAt = Date.now();
  const log = (outcome: Pick<SubscribeApiLog, 'success' | 'msg'>) =>
    logSubscribeApi?.({
      api: withoutQuery(url.href),
      params: JSON.stringify({ eventSubscriptions, timeout }),
      time: Date.now() - startedAt,
      ...outcome,
    });
  try {
    const { body } = await sendHttpRequest({
      method: 'GET',
      url: url.href,
      headers,
      signal,
      timeout: timeout + clientGraceMs,
      // The poll of another account has the same URL, and would hold this one back.
      cache: 'no-store',
      responseType: 'text',
    });
    const response = pushResponse.parse(JSON.parse(withoutCallback(String(body))));
    log({ success: true });
    return ok(response);
  } catch (exception) {
    const { message } = normalizeUnknownError(exception);
    if (!signal?.aborted) log({ success: false, msg: message });
    return err({
      code: GlobalErrCode.HTTP_PUSH_RESPONSE_ERROR,
      reason: `HTTP Push Response Error. ${message}`,
      httpStatus: exception instanceof HttpRequestError ? exception.httpStatus : undefined,
    });
  }
}

function withoutCallback(text: string): string {
  return /^[\w$.]+\((.*)\);?$/s.exec(text.trim())?.[1] ?? text;
}
