/*
 * Supplies the start of an account with its endpoint, start-up data, request client and access
 * tokens. Most of it is fetched over the `norvo` bridge through `callBridge`, and each function
 * takes the account ID, so nothing is shared between accounts here.
 */
import { callBridge } from '#common/bridge/callBridge.ts';
import { norvo } from '../../norvo.ts';
import { createIpcRequestClient } from '../../requestClient/index.ts';
import type { AccountStartupDeps } from './createInitAccount.ts';

export const bridgeStartupDeps: AccountStartupDeps = {
  async getAccountEndpoint(accountId) {
    const serverInfo = await callBridge(norvo.globalData.getServerInfo(accountId));
    return serverInfo.applyOnOk(({ apiHost, apiPrefix }) => ({
      // The URL may end in a slash or a path, which URLs built on the origin would repeat.
      apiOrigin: new URL(apiHost).origin,
      internalLinkPathPrefix: '/corvane',
      webMailServerApiPrefix: apiPrefix,
    }));
  },
  getRuntimeStartupData: (accountId) =>
    callBridge(norvo.globalData.getRuntimeStartupSnapshot(accountId)),
  createRequestClient: createIpcRequestClient,
  // Binds the account ID, so the SDK can ask for a token without naming an account.
  createAccessTokenManager: (accountId) => ({
    getAccessToken: () => callBridge(norvo.accessTokenManager.getAccessToken(accountId)),
    refreshAccessToken: (refusedToken) =>
      callBridge(norvo.accessTokenManager.refreshAccessToken(accountId, refusedToken)),
  }),
};
