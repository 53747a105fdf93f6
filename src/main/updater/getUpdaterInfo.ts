/*
 * Posts a description of the installation to the update service and turns the answer into a
 * version and the base URL of its feed. A failed request is returned as it came; an answer of the
 * wrong shape becomes an error of its own, so callers get a result in both cases.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiHttpClientImpl, IRequestError } from 'corvane-httpclient';
import { z } from 'zod';

const apiPath = 'v1/system/appver';

const updateResponse = z.object({
  version: z.string(),
  filePath: z.string(),
  info: z.unknown().optional(),
});

/** What the update service says of the newest version. */
export interface UpdaterInfo {
  newVersion: string;
  /** Below it lies the feed of each platform. */
  updaterBaseUrl: string;
  info: unknown;
}

/** Queries the update service for the version that this installation should have. */
export async function getUpdaterInfo(options: {
  client: Pick<CoreApiHttpClientImpl, 'post'>;
  clientId: string;
  appVersion: string;
  email?: string | undefined;
  platform: string;
  arch: string;
  osVersion: string;
}): Promise<EitherResult<UpdaterInfo, IRequestError>> {
  const { client, clientId, appVersion, email, platform, arch, osVersion } = options;
  const installation = {
    appname: clientId,
    appVersion,
    masterAccount: email,
    platform,
    arch,
    osVersion,
  };
  // The description travels as JSON text inside the one field `data`. `JSON.stringify` drops
  // undefined values, so without an email there is no `masterAccount` at all.
  const response = await client.post(apiPath, { data: JSON.stringify(installation) });
  if (response.isErr()) return response;
  const read = updateResponse.safeParse(response.value);
  if (!read.success) {
    return err({
      code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
      reason: `update information is not readable: ${z.prettifyError(read.error)}`,
    });
  }
  const { version, filePath, info } = read.data;
  // One trailing slash is cut so that none is doubled: "files/" and "2.1.0" give
  // "files/2.1.0/config".
  return ok({
    newVersion: version,
    updaterBaseUrl: `${filePath.replace(/\/$/, '')}/${version}/config`,
    info,
  });
}
