import { ExternalMailboxMailDetailReactiveModel } from './mailDetail.ts';
import { ExternalMailboxMailListReactiveModel } from './maillist.ts';
import { PSTMailboxNavigationReactiveModel } from './nav.ts';
import type { PstMailListQuery, PstRequestClient } from './pstRequests.ts';

export type PSTMailSDK = ReturnType<typeof createPSTMailSDK>;

/** Reads one imported mailbox. Only the folders are kept: every other read is local and quick. */
export function createPSTMailSDK(accountId: string, requestClient: PstRequestClient) {
  const deps = { accountId, requestClient };
  let navigation: PSTMailboxNavigationReactiveModel | undefined;
  return {
    accountId,
    getNavigationRM() {
      navigation ??= new PSTMailboxNavigationReactiveModel(deps);
      return navigation;
    },
    getQueryMailListRM: (query: PstMailListQuery) =>
      new ExternalMailboxMailListReactiveModel(deps, query),
    getMailDetailRM: (mail: { mailId: string }) =>
      new ExternalMailboxMailDetailReactiveModel(deps, mail),
    getAttachment: (uri: string) =>
      requestClient.request('PSTMailboxGetAttachment', { accountId, uri }),
  };
}

export function createPstMailboxSDKManager(requestClient: PstRequestClient) {
  const sdks = new Map<string, PSTMailSDK>();
  return {
    initSDK(accountId: string): PSTMailSDK {
      const sdk = sdks.get(accountId) ?? createPSTMailSDK(accountId, requestClient);
      sdks.set(accountId, sdk);
      return sdk;
    },
    getPstMailSDK: (accountId: string) => sdks.get(accountId),
    releaseSDK: (accountId: string) => void sdks.delete(accountId),
    getMailboxList: () => [...sdks.keys()],
  };
}
