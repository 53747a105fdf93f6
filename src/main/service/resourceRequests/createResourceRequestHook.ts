/*
 * Builds the two callbacks that decide on requests of pages and on their responses. A request
 * first has to pass the private network rule, then the editor image rules, and only if those don't
 * apply is a token sought for the owner named in the URL. On responses the editor rules also come
 * first, and otherwise only cookies from an account's API host are changed. Undefined leaves a
 * request or response as it is. The accounts are listed anew whenever a decision needs them, so no
 * list here can go stale.
 */
import { domainOf } from 'corvane-spec';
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
import { createPrivateHostCheck } from './privateNetwork.ts';

const logger = getLogger('main.service.resourceRequests');

const hostOf = (url: string) => URL.parse(url)?.host;

/**
 * Matches anywhere in the URL, even in its query, so it is only a quick filter. The functions
 * called after it check the parsed path.
 */
const accountRequest = /\/attachment\/download|\/corvane\/internalLinks\//;

/**
 * Authorises what pages load straight from an account's mail server, and keeps the pictures of mails
 * from reaching programs on this machine and in its network.
 */
export function createResourceRequestHook(
  accounts: Pick<AccountInstancesController, 'getInstance' | 'listAccountInfos'>,
  isPrivateHost = createPrivateHostCheck(),
): RequestHook {
  const getAccount = (accountId: string) => getAccountInstance(accounts, accountId);

  // An account whose instance can't be had is left out, so it doesn't spoil the decision for the
  // others.
  async function listInstances() {
    const ids = accounts.listAccountInfos().map(({ accountId }) => accountId);
    const found = await Promise.all(ids.map(getAccount));
    return found.flatMap((account) => (account.isOk() ? [account.value] : []));
  }

  /** The account's own servers may be private, and so may those of its organisation. */
  async function leadsIntoPrivateNetwork(address: string): Promise<boolean> {
    const url = URL.parse(address);
    if (!url || !(await isPrivateHost(url.hostname))) return false;
    // The added dots make the match end at a whole label: for an address at firm.example, both
    // firm.example and intranet.firm.example match, but myfirm.example doesn't.
    const isOwnDomain = accounts
      .listAccountInfos()
      .some(({ email }) => `.${url.hostname}`.endsWith(`.${domainOf(email)}`));
    if (isOwnDomain) return false;
    const instances = await listInstances();
    return !instances.some(({ serverInfo }) => hostOf(serverInfo.apiHost) === url.host);
  }

  return {
    urlPatterns: ['*/attachment/download*', '*/corvane/internalLinks/*'],
    includesMedia: true,

    async onRequest(request) {
      // Applies to every resource type except whole documents, and comes before any token is
      // fetched.
      if (request.resourceType !== 'document' && (await leadsIntoPrivateNetwork(request.url))) {
        return { cancel: true };
      }
      if (!accountRequest.test(request.url)) return undefined;
      const editorDecision = await editorImageRequestHeaders(request, getAccount);
      if (editorDecision) return editorDecision;
      const token = await resolveAccountResourceRequestToken({
        url: request.url,
        isRead: request.resourceType === 'other',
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
