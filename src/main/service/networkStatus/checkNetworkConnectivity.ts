import { setTimeout as wait } from 'node:timers/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { normalizeUnknownError } from 'corvane-httpclient';
import { requestStatus } from '../httpClient/index.ts';

/** The URL at which a service tells that it can be reached. */
export function getNetworkCheckUrl(host: string): string {
  return `${host.replace(/\/$/, '')}/status.vantrel`;
}

export interface ConnectivityCheck {
  url: string;
  /** How often it is tried again. */
  retries?: number;
  /** Milliseconds between two tries. */
  delay?: number;
  /** Milliseconds that one try may take. */
  timeout?: number;
  signal?: AbortSignal;
}

/** Finds out whether a service can be reached. */
export async function checkNetworkConnectivity({
  url,
  retries = 3,
  delay = 1000,
  timeout = 1000,
  signal,
}: ConnectivityCheck): Promise<EitherResult<undefined>> {
  const failure = await tryOnce(url, timeout, signal);
  if (failure === undefined) return ok();
  if (retries > 0 && !signal?.aborted) {
    await wait(delay, undefined, { signal, ref: false }).catch(() => undefined);
    return checkNetworkConnectivity({ url, retries: retries - 1, delay, timeout, signal });
  }
  return err({
    code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
    reason: `apiPath: ${url}, error: ${failure}`,
  });
}

/** Returns what went wrong. */
async function tryOnce(
  url: string,
  timeout: number,
  signal?: AbortSignal,
): Promise<string | undefined> {
  const limit = AbortSignal.timeout(timeout);
  try {
    // Whoever sends us elsewhere is not the service, but a network that wants a sign-in of its own.
    const status = await requestStatus(url, signal ? AbortSignal.any([signal, limit]) : limit);
    return status === 200 ? undefined : `http response status: ${status}`;
  } catch (error) {
    const { message, stack = '' } = normalizeUnknownError(error);
    return `${message}, stack: ${stack}`;
  }
}
