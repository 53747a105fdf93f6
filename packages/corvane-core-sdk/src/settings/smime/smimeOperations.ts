import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { convertToEnvironmentRelatedFileType, type SmimeConfig } from 'corvane-request-routes';
import { removeDespiteLoss, resendIfLost } from '../../base/resendIfLost.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

/** Uploads a PKCS #12 file, which `submitSMIMEIdentity` then opens with its password. */
export async function uploadSMIMEIdentityToStagingArea(
  { requestClient }: SettingsDeps,
  { file }: { file: File },
): Promise<EitherResult<{ tempId: string }>> {
  const content = await convertToEnvironmentRelatedFileType(file);
  if (content.isErr()) return content;
  const response = await resendIfLost(() =>
    requestClient.request('SettingUploadSMIMEIdentityToStagingArea', {
      file: content.value,
    }),
  );
  if (response.isErr()) return response;
  const { tempId } = response.value;
  if (tempId) return ok({ tempId });
  return err({
    code: GlobalErrCode.REQUEST_RESPONSE_MALFORMED,
    reason: 'The staged certificate has no id.',
  });
}

export function submitSMIMEIdentity(
  deps: SettingsDeps,
  identity: { email: string; tempId: string; password: string },
) {
  const write = deps.requestClient.request('SettingSubmitSMIMEIdentity', identity);
  return announce(deps, write, 'SMIMEIdentityAdd', { email: identity.email });
}

export function removeSMIMEIdentity(
  deps: SettingsDeps,
  identity: { email: string; identityId: string },
) {
  const write = removeDespiteLoss(() =>
    deps.requestClient.request('SettingRemoveSMIMEIdentity', identity),
  );
  return announce(deps, write, 'SMIMEIdentityDelete', identity);
}

export function updateSMIMEConfig(
  deps: SettingsDeps,
  change: { email: string; config: SmimeConfig },
) {
  return announce(
    deps,
    resendIfLost(() => deps.requestClient.request('SettingUpdateSMIMEConfig', change)),
    'SMIMEConfigUpdate',
    change,
  );
}
