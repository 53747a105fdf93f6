import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { convertToEnvironmentRelatedFileType, type SmimeConfig } from 'corvane-request-routes';
import { confirmIfLost } from 'corvane-utils';
import { noteItems } from '../../base/noteItems.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

/** Uploads a PKCS #12 file, which `submitSMIMEIdentity` then opens with its password. */
export async function uploadSMIMEIdentityToStagingArea(
  { requestClient }: SettingsDeps,
  { file }: { file: File },
): Promise<EitherResult<{ tempId: string }>> {
  const content = await convertToEnvironmentRelatedFileType(file);
  if (content.isErr()) return content;
  const response = await requestClient.request('SettingUploadSMIMEIdentityToStagingArea', {
    file: content.value,
  });
  if (response.isErr()) return response;
  const { tempId } = response.value;
  if (tempId) return ok({ tempId });
  return err({
    code: GlobalErrCode.REQUEST_RESPONSE_MALFORMED,
    reason: 'The staged certificate has no id.',
  });
}

/** The staged file serves once, so a second attempt would be refused. */
export async function submitSMIMEIdentity(
  deps: SettingsDeps,
  identity: { email: string; tempId: string; password: string },
): Promise<EitherResult<undefined>> {
  const { requestClient } = deps;
  const list = async () =>
    (await requestClient.request('SettingGetSMIMEIdentities', { email: identity.email })).applyOnOk(
      ({ identities = [] }) => identities,
    );
  const noted = await noteItems(list);
  if (noted.isErr()) return noted;
  const write = confirmIfLost<unknown>(
    () => requestClient.request('SettingSubmitSMIMEIdentity', identity),
    async () => (await list()).applyOnOk((identities) => identities.find(noted.value)),
  );
  return announce(deps, write, 'SMIMEIdentityAdd', { email: identity.email });
}

export function removeSMIMEIdentity(
  deps: SettingsDeps,
  identity: { email: string; identityId: string },
) {
  const write = deps.requestClient.request('SettingRemoveSMIMEIdentity', identity);
  return announce(deps, write, 'SMIMEIdentityDelete', identity);
}

export function updateSMIMEConfig(
  deps: SettingsDeps,
  change: { email: string; config: SmimeConfig },
) {
  return announce(
    deps,
    deps.requestClient.request('SettingUpdateSMIMEConfig', change),
    'SMIMEConfigUpdate',
    change,
  );
}
