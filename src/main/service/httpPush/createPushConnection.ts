import { request } from 'node:https';
import { type BasicError, GlobalErrCode } from 'corvane-err-utils';

/** A gateway that has not even sent its headers by then is not going to. */
const responseTimeoutMs = 15_000;

export type PushDisconnect = { reason: 'end' | 'close' } | { reason: 'error'; error: BasicError };

export interface PushConnectionOptions {
  host: string;
  port: number;
  accessToken: string;
  apiPath: string;
  params: Record<string, string>;
  userAgent: string;
}

export interface PushConnectionCallbacks {
  onConnected(): void;
  onData(chunk: Buffer): void;
  /** May be called more than once. */
  onDisconnect(disconnect: PushDisconnect): void;
}

/** Posts the subscription and streams the response, which the gateway keeps open. */
export function createPushConnection(
  { host, port, accessToken, apiPath, params, userAgent }: PushConnectionOptions,
  { onConnected, onData, onDisconnect }: PushConnectionCallbacks,
): { disconnect(): void } {
  const body = new URLSearchParams({ ...params, accessToken }).toString();
  const headers = {
    'Content-Type': 'application/x-www-form-urlencoded',
    'Content-Length': Buffer.byteLength(body),
    Accept: 'application/json',
    Connection: 'keep-alive',
    'User-Agent': userAgent,
  };
  // Without a pool, a reconnect can never pick up a socket that died while the machine slept.
  const subscription = request({
    method: 'POST',
    host,
    port,
    path: apiPath,
    headers,
    agent: false,
  });
  const fail = (error: BasicError) => onDisconnect({ reason: 'error', error });

  const timeout = setTimeout(() => {
    subscription.destroy(Object.assign(new Error('no response'), { code: 'ETIMEDOUT' }));
  }, responseTimeoutMs);
  subscription.once('close', () => clearTimeout(timeout));
  subscription.on('error', (error) => fail(toConnectionError(error)));
  subscription.once('response', (response) => {
    clearTimeout(timeout);
    const httpStatus = response.statusCode;
    if (httpStatus !== 200) {
      // The body is an error page, not frames.
      const reason = `http push responded with status ${httpStatus}. host=${host}, api=${apiPath}`;
      fail({ code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR, reason, httpStatus });
      subscription.destroy();
      return;
    }
    onConnected();
    response.on('data', onData);
    response.once('end', () => onDisconnect({ reason: 'end' }));
    response.once('close', () => onDisconnect({ reason: 'close' }));
  });
  subscription.end(body);

  return { disconnect: () => subscription.destroy() };
}

function toConnectionError({ code, name, message, stack }: NodeJS.ErrnoException): BasicError {
  const details = `name: ${name}, message: ${message}, stack: ${stack}`;
  switch (code) {
    case 'ENOTFOUND':
      return { code: GlobalErrCode.REQUEST_CANNOT_FIND_HOST, reason: `host not found. ${details}` };
    case 'ETIMEDOUT':
      return { code: GlobalErrCode.REQUEST_TIMEOUT, reason: `request timeout. ${details}` };
    default:
      return { code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: details };
  }
}
