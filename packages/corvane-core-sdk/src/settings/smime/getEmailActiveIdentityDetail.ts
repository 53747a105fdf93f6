import { type EitherResult, err, GlobalErrCode, isConnectionLost, ok } from 'corvane-err-utils';
import type { RequestResponse } from 'corvane-request-routes';
import { isServiceReachable } from '../../attachment/isServiceReachable.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { netDiskOf } from '../../drive/driveTypes.ts';

type SmimeIdentity = RequestResponse<'SettingGetSMIMEIdentityDetail'>['identity'];

/** A sender address's S/MIME switches, and its active certificate if it has one. */
export async function getEmailActiveIdentityDetail(
  deps: Pick<SdkDeps, 'requestClient' | 'getUserSettingField'>,
  { email }: { email: string },
): Promise<
  EitherResult<{
    signatureEnabled: boolean;
    encryptEnabled: boolean;
    identityDetail?: SmimeIdentity;
  }>
> {
  const { requestClient, getUserSettingField } = deps;
  const config = await requestClient.request('SettingGetSMIMEConfig', { email });
  if (config.isErr()) {
    // A gateway's 503 or a timeout may concern only these settings, or the whole service.
    const isOutage =
      isConnectionLost(config.value) &&
      !(await isServiceReachable(deps, netDiskOf(await getUserSettingField('email'))));
    const code = GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR;
    return isOutage ? err({ ...config.value, code }) : config;
  }
  const { activeIdentityId: identityId, signatureEnabled, encryptEnabled } = config.value;
  const switches = { signatureEnabled, encryptEnabled };
  if (!identityId) return ok(switches);
  const detail = await requestClient.request('SettingGetSMIMEIdentityDetail', {
    email,
    identityId,
  });
  return detail.applyOnOk(({ identity }) => ({ ...switches, identityDetail: identity }));
}
