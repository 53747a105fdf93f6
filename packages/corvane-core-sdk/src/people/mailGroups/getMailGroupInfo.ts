import type { SdkDeps } from '../../base/sdkDeps.ts';

export async function getMailGroupInfo(deps: SdkDeps, address: string) {
  const loginEmail = await deps.getUserSettingField('loginEmail');
  return deps.requestClient.request('MailGroupGetMailGroupInfo', { address, loginEmail });
}
