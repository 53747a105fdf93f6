import type { RequestHook } from '../../host/index.ts';
import { getLogger } from '../../monitor/logger.ts';
import { type AccountInstancesController, getAccountInstance } from '../accountInstance/index.ts';
import { addSameSiteNoneToSetCookies, isAccountApiRequest } from '../cookies/index.ts';
import { resolveAccountResourceRequestToken } from './accountResourceRequests.ts';
import {
  buildAccountResourceRequestHeaders,
  editorImageRequestHeaders,
  editorImageResponseHeaders,
} from './editorImageRequest.ts';

const logger = getLogger('main.service.resourceRequests');

/** Authorises what pages load straight from an account's mail server. */
export function createResourceRequestHook(
  accounts: Pick<AccountInstancesController, 'getInstance' | 'listAccountInfos'>,
): RequestHook {
  const getAccount = (accountId: string) => getAccountInstance(accounts, accountId);

  async function listInstances() {
    const ids = accounts.listAccountInfos().map(({ accountId }) => accountId);
    const found = await Promise.all(ids.map(getAccount));
    return found.flatMap((account) => (account.isOk() ? [account.value] : []));
  }

  return {
    urlPatterns: ['*/attachment/download*', '*/corvane/internalLinks/*'],

    async onRequest(request) {
      const editorDecision = await editorImageRequestHeaders(request, getAccount);
      if (editorDecision) return editorDecision;
      const token = await resolveAccountResourceRequestToken({
        url: request.url,
        findInstanceByOwnerEmail: async (email) =>
          (await listInstances()).find((account) => account.ownsEmail(email)),
      });
      if (token.isOk()) {
        const { requestHeaders } = request;
        return { requestHeaders: buildAccountResourceRequestHeaders(requestHeaders, token.value) };
      }
      // It may be anybody's URL, so it goes out as it is.
      logger.debug(`no token for a resource. code: ${token.value.code}`);
      return undefined;
    },

    async onResponse(request, headers) {
      const editorDecision = editorImageResponseHeaders(request, headers);
      if (editorDecision || !headers['set-cookie']) return editorDecision;
      const apiHosts = (await listInstances()).map(({ serverInfo }) => serverInfo.apiHost);
      if (!isAccountApiRequest({ url: request.url, apiHosts })) return undefined;
      return { responseHeaders: addSameSiteNoneToSetCookies(headers) };
    },
  };
}
