import { toNumericBoolean } from 'corvane-interface';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

type NewPassword = { description: string; clientPassword: string };

/** The password is valid only once it has been added. */
export async function generateClientPassword({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('SettingsGenerateClientPassword', {});
  return response.applyOnOk(({ dynamicPasswd }) => ({ clientPassword: dynamicPasswd }));
}

export function addClientPassword(
  deps: SettingsDeps,
  { description, clientPassword }: NewPassword,
) {
  const write = deps.requestClient.request('SettingsAddClientPassword', {
    description,
    dynamicPasswd: clientPassword,
  });
  return announce(deps, write, 'ClientPasswordAdd', {});
}

export function removeClientPassword(deps: SettingsDeps, id: string) {
  const write = deps.requestClient.request('SettingsRemoveClientPassword', { dpId: id });
  return announce(deps, write, 'ClientPasswordRemove', { id });
}

export function addClientPasswordV2(
  deps: SettingsDeps,
  { description, clientPassword, expireTime }: NewPassword & { expireTime: string },
) {
  const write = deps.requestClient.request('SettingsV2AddClientPassword', {
    password: clientPassword,
    description,
    expireTime,
  });
  return announce(deps, write, 'ClientPasswordAdd', {});
}

export function updateClientPasswordV2(
  deps: SettingsDeps,
  change: { itemId: string; description: string; expireTime: string },
) {
  return announce(
    deps,
    deps.requestClient.request('SettingsV2UpdateClientPassword', change),
    'ClientPasswordUpdate',
    {},
  );
}

export function removeClientPasswordV2(deps: SettingsDeps, itemId: string) {
  const write = deps.requestClient.request('SettingsV2RemoveClientPassword', { itemId });
  return announce(deps, write, 'ClientPasswordRemove', { id: itemId });
}

export function updateClientPasswordEnabledStatus(
  deps: SettingsDeps,
  { enabled }: { enabled: boolean },
) {
  const status = toNumericBoolean(enabled);
  const write = deps.requestClient.request('SettingsUpdateClientPasswordEnabledStatus', {
    clientPasswdOnOffSettings: status,
  });
  return announce(deps, write, 'ClientPasswordEnabledStatusUpdate', { status });
}
