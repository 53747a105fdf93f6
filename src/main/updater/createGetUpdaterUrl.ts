/*
 * Builds one HTTP client up front and returns a function that asks the update service anew at each
 * call. The call gathers the machine's architecture and system release, hands them with the
 * installation's details to `getUpdaterInfo`, and reduces the answer to the feed's base URL.
 * Failures stay results rather than exceptions, with a code for telemetry added.
 */
import { release } from 'node:os';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { CoreApiHttpClientImpl, type IRequestError } from 'corvane-httpclient';
import { currentPlatform } from '../utils/platform.ts';
import { getActualOsArch } from '../utils/system/index.ts';
import { getUpdaterInfo } from './getUpdaterInfo.ts';

/** Makes the operation that queries the update service where this machine's update feed lies. */
export function createGetUpdaterUrl({
  coreApiUrl,
  userAgent,
  ...installation
}: {
  coreApiUrl: string;
  userAgent?: string;
  clientId: string;
  appVersion: string;
  email?: string;
}): () => Promise<EitherResult<string, IRequestError>> {
  const noToken = async () => ok('');
  const client = new CoreApiHttpClientImpl({
    apiPrefix: coreApiUrl,
    accessTokenManager: { getAccessToken: noToken, refreshAccessToken: noToken },
    userAgent,
    enableTraceId: false,
    options: { acceptEncoding: 'gzip' },
  });

  return async () => {
    const arch = getActualOsArch();
    const info = await getUpdaterInfo({
      ...installation,
      client,
      platform: currentPlatform,
      arch: arch === 'amd64' ? 'x64' : arch,
      osVersion: release(),
    });
    return info.isErr()
      ? err(withTelemetryCode(info.value))
      : info.applyOnOk(({ updaterBaseUrl }) => updaterBaseUrl);
  };
}

function withTelemetryCode(error: IRequestError): IRequestError {
  const { resultCode, httpStatus } = error;
  // A result code outranks the HTTP status: 500 in the body gives "coreapi:500", a bare 503 gives
  // "http:503". With neither, the error passes through unchanged.
  if (resultCode !== undefined) return { ...error, telemetryCode: `coreapi:${resultCode}` };
  return httpStatus ? { ...error, telemetryCode: `http:${httpStatus}` } : error;
}
