import { type EitherResult, ok } from 'corvane-err-utils';
import type { RequestResponse } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';

type SmimeIdentity = RequestResponse<'SettingGetSMIMEIdentityDetail'>['identity'];

/** A sender address's S/MIME switches, and its active certificate if it has one. */
export async function getEmailActiveIdentityDetail(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  { email }: { email: string },
): Promise<
  EitherResult<{
    signatureEnabled: boolean;
    encryptEnabled: boolean;
    identityDetail?: SmimeIdentity;
  }>
> {
  const config = await requestClient.request('SettingGetSMIMEConfig', { email });
  if (config.isErr()) return config;
  const { activeIdentityId: identityId, signatureEnabled, encryptEnabled } = config.value;
  const switches = { signatureEnabled, encryptEnabled };
  if (!identityId) return ok(switches);
  const detail = await requestClient.request('SettingGetSMIMEIdentityDetail', {
    email,
    identityId,
  });
  return detail.applyOnOk(({ identity }) => ({ ...switches, identityDetail: identity }));
}
