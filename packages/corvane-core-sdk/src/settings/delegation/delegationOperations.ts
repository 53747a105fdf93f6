import type { RequestParameters } from 'corvane-request-routes';
import { withoutValue } from '../../base/withoutValue.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

/** The members who may act for a mailbox. */
export async function listSharedMembers(
  { requestClient }: SettingsDeps,
  page: RequestParameters<'AccountListSharedMembers'>,
) {
  const response = await requestClient.request('AccountListSharedMembers', page);
  return response.applyOnOk(({ members = [], total = members.length }) => ({ members, total }));
}

export async function addSharedMembers(
  { requestClient }: SettingsDeps,
  grants: RequestParameters<'AccountAddSharedMembers'>,
) {
  return withoutValue(await requestClient.request('AccountAddSharedMembers', grants));
}

export async function updateSharedMembers(
  { requestClient }: SettingsDeps,
  grants: RequestParameters<'AccountUpdateSharedMembers'>,
) {
  return withoutValue(await requestClient.request('AccountUpdateSharedMembers', grants));
}

export async function deleteSharedMembers(
  { requestClient }: SettingsDeps,
  members: RequestParameters<'AccountDeleteSharedMembers'>,
) {
  return withoutValue(await requestClient.request('AccountDeleteSharedMembers', members));
}

/** The mailboxes that others have shared with the user. */
export async function listSharedWithMe(
  { requestClient }: SettingsDeps,
  page: RequestParameters<'AccountListSharedWithMe'>,
) {
  const response = await requestClient.request('AccountListSharedWithMe', page);
  return response.applyOnOk(({ targets = [], total }) => ({ targets, total }));
}
