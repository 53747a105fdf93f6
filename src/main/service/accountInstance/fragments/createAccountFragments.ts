import { type EitherResult, ok, type SerializedResult, serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { AccessTokenManagerContract } from '#common/bridge/accessTokenManager.ts';
import type { GlobalDataContract } from '#common/bridge/globalData.ts';
import type { AccountInstance } from '../accountInstance.ts';
import type { AccountInstancesController } from '../accountInstancesController.ts';
import { getAccountInstance } from '../getAccountInstance.ts';
import { resolveAccountUiFeatures } from './resolveAccountUiFeatures.ts';

/** Serves pages what they need of each running account: tokens and start-up data. */
export function createAccountFragments(accounts: Pick<AccountInstancesController, 'getInstance'>) {
  async function request<T>(
    accountId: string,
    question: (instance: AccountInstance) => EitherResult<T> | Promise<EitherResult<T>>,
  ): Promise<SerializedResult<T>> {
    const found = await getAccountInstance(accounts, accountId);
    return serializeResult(found.isErr() ? found : await question(found.value));
  }

  const accessTokenManager = new BridgeFragment<AccessTokenManagerContract>('accessTokenManager', {
    getAccessToken: (_event, accountId) =>
      request(accountId, ({ accessTokenManager }) => accessTokenManager.getAccessToken()),
    refreshAccessToken: (_event, accountId, refusedToken) =>
      request(accountId, ({ accessTokenManager }) =>
        accessTokenManager.refreshAccessToken(refusedToken),
      ),
  });

  const globalData = new BridgeFragment<GlobalDataContract>('globalData', {
    getRuntimeStartupSnapshot: (_event, accountId) =>
      request(accountId, ({ getRuntimeStartupData, customConfig, mailCrypto }) =>
        ok({
          startupData: getRuntimeStartupData(),
          uiFeatures: {
            ...resolveAccountUiFeatures(customConfig),
            canEncryptMail: mailCrypto !== undefined,
          },
        }),
      ),
    getServerInfo: (_event, accountId) => request(accountId, ({ serverInfo }) => ok(serverInfo)),
  });

  return [accessTokenManager, globalData] as const;
}
