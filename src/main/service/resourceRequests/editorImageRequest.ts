/*
 * Handles attachment images whose URL names the account of the editor that shows them. On the
 * request, the page's own credentials give way to that account's token; on the response, redirects
 * are refused and caching is forbidden. Both sides ask getEditorAccount whether the request
 * concerns them and answer undefined if not. Once it does, the request is either authorised or
 * cancelled, never passed on as it was.
 */
import type { EitherResult } from 'corvane-err-utils';
import { readEditorAccount } from '#common/editorAccountField.ts';
import type { HookedResponseHeaders, ResponseDecision } from '../../host/index.ts';
import type { AccountInstance } from '../accountInstance/index.ts';
import { releaseFileUrl } from '../attachment/serviceFileUrl.ts';

/**
 * The name must fill its path segment: /attachment/download/x matches, /attachment/downloads
 * doesn't.
 */
const editorAttachmentPath = /^\/attachment\/download(?:ex)?(?:\/|$)/;

type RequestHeaders = Record<string, string>;

export interface PageRequest {
  url: string;
  method: string;
  resourceType: string;
}

export type ResourceAccount = Pick<AccountInstance, 'lifecycleSignal' | 'ownsEmail'> & {
  serverInfo: Pick<AccountInstance['serverInfo'], 'apiHost'>;
  accessTokenManager: Pick<AccountInstance['accessTokenManager'], 'getAccessToken'>;
};
export type GetResourceAccount = (accountId: string) => Promise<EitherResult<ResourceAccount>>;

/** The account that the editor has named in the URL of an attachment image. */
export function getEditorAccount({ url, method, resourceType }: PageRequest): string | undefined {
  const parsed = resourceType === 'image' && method === 'GET' ? URL.parse(url) : null;
  return parsed && editorAttachmentPath.test(parsed.pathname)
    ? readEditorAccount(parsed)
    : undefined;
}

export function buildAccountResourceRequestHeaders(
  headers: RequestHeaders,
  token: string,
): RequestHeaders {
  // Header names ignore case, so an 'authorization' from the page would otherwise remain beside
  // the new 'Authorization'.
  const kept = Object.entries(headers).filter(([name]) => !/^(cookie|authorization)$/i.test(name));
  return { ...Object.fromEntries(kept), Authorization: `Bearer ${token}` };
}

/** Undefined for any other request. The token goes only to the account's own server and mailbox. */
export async function editorImageRequestHeaders(
  request: PageRequest & { requestHeaders: RequestHeaders },
  getAccount: GetResourceAccount,
): Promise<{ cancel: true } | { requestHeaders: RequestHeaders } | undefined> {
  const accountId = getEditorAccount(request);
  if (accountId === undefined) return undefined;
  const cancel = { cancel: true } as const;
  const url = new URL(request.url);
  // The owner must be given exactly once. With two values, the one checked here need not be the
  // one that the server goes by.
  const [owner, ...furtherOwners] = url.searchParams.getAll('e');
  if (!owner || furtherOwners.length > 0 || url.username || url.password) return cancel;
  // A picture that can't leave with the mail isn't shown, nor copied, which would upload it.
  if (releaseFileUrl(request.url, accountId) === '') return cancel;

  const found = await getAccount(accountId);
  if (found.isErr()) return cancel;
  const account = found.value;
  // The origin covers scheme, host and port. If apiHost can't be parsed, the left side is
  // undefined, equals no origin, and the request is cancelled.
  const isOwnServer = URL.parse(account.serverInfo.apiHost)?.origin === url.origin;
  if (account.lifecycleSignal.aborted || !isOwnServer || !account.ownsEmail(owner)) return cancel;

  const token = await account.accessTokenManager.getAccessToken();
  // The account may end while its token is being fetched, so the signal is read again after the
  // wait.
  if (token.isErr() || !token.value || account.lifecycleSignal.aborted) return cancel;
  return {
    requestHeaders: buildAccountResourceRequestHeaders(request.requestHeaders, token.value),
  };
}

/** Editor images never follow redirects. */
export function editorImageResponseHeaders(
  request: PageRequest & { statusCode: number },
  headers: HookedResponseHeaders,
): ResponseDecision {
  if (getEditorAccount(request) === undefined) return undefined;
  // The checks on the request covered only its own URL, and a redirect could lead to another
  // server.
  if (request.statusCode >= 300 && request.statusCode <= 399) return { cancel: true };
  // The header is dropped in any spelling, or a 'cache-control' from the server would stand beside
  // the new one and contradict it.
  const kept = Object.entries(headers).filter(([name]) => name.toLowerCase() !== 'cache-control');
  return { responseHeaders: { ...Object.fromEntries(kept), 'Cache-Control': ['no-store'] } };
}
