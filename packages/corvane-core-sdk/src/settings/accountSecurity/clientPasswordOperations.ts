import { type EitherResult, ok } from 'corvane-err-utils';
import { toNumericBoolean } from 'corvane-interface';
import { CreationGuard } from '../../base/CreationGuard.ts';
import { type IsAdded, noteItems } from '../../base/noteItems.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';
import { fetchClientPasswords } from './securityModels.ts';

type NewPassword = { description: string; clientPassword: string };

/** The password is valid only once it has been added. */
export async function generateClientPassword({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('SettingsGenerateClientPassword', {});
  return response.applyOnOk(({ dynamicPasswd }) => ({ clientPassword: dynamicPasswd }));
}

export function addClientPassword(deps: SettingsDeps, password: NewPassword) {
  return add(deps, 'v1', password, async ({ description, clientPassword }, savedId) =>
    savedId === undefined
      ? deps.requestClient.request('SettingsAddClientPassword', {
          description,
          dynamicPasswd: clientPassword,
        })
      : ok(),
  );
}

export function removeClientPassword(deps: SettingsDeps, id: string) {
  const write = deps.requestClient.request('SettingsRemoveClientPassword', { dpId: id });
  return announce(deps, write, 'ClientPasswordRemove', { id });
}

export function addClientPasswordV2(
  deps: SettingsDeps,
  password: NewPassword & { expireTime: string },
) {
  return add(deps, 'v2', password, ({ description, clientPassword, expireTime }, itemId) =>
    itemId === undefined
      ? deps.requestClient.request('SettingsV2AddClientPassword', {
          password: clientPassword,
          description,
          expireTime,
        })
      : updateClientPasswordV2(deps, { itemId, description, expireTime }),
  );
}

const additions = new CreationGuard<{ description: string; isAdded: IsAdded }>();

async function add<Password extends NewPassword>(
  deps: SettingsDeps,
  version: 'v1' | 'v2',
  password: Password,
  save: (password: Password, savedId: string | undefined) => Promise<EitherResult<unknown>>,
): Promise<EitherResult<undefined>> {
  const list = async () =>
    (await fetchClientPasswords(deps, version)).applyOnOk(({ passwords }) => passwords);
  const noted = await noteItems(list);
  if (noted.isErr()) return noted;
  const write = additions.create<unknown>(deps.globalEventBus, {
    // Each form has another one.
    content: password.clientPassword,
    sent: { description: password.description, isAdded: noted.value },
    find: async ({ description, isAdded }) =>
      (await list()).applyOnOk(
        (passwords) =>
          passwords.find((saved) => saved.description === description && isAdded(saved))?.id,
      ),
    save: (savedId) => save(password, savedId),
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
