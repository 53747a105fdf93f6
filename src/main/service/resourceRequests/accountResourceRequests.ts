import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { AccountInstance } from '../accountInstance/index.ts';
import { releaseFileUrl } from '../attachment/serviceFileUrl.ts';
import type { ResourceAccount } from './editorImageRequest.ts';

type OwnedAccount = ResourceAccount & Pick<AccountInstance, 'accountId'>;

/** Whether a URL is one of the few that pages load from the mail server with the account's token. */
export function isAllowedAccountResourceRequest({ pathname, searchParams }: URL): boolean {
  if (pathname.startsWith('/attachment/download')) return true;
  if (pathname === '/corvane/internalLinks/redirectToSennickLink') return true;
  const templates = searchParams.getAll('template');
  const isTemplate = templates.length === 1 && templates[0] === 'true';
  return pathname === '/corvane/internalLinks/exportContacts' && isTemplate;
}

export async function resolveAccountResourceRequestToken(request: {
  url: string;
  /** Whether a page reads it, instead of only showing it. */
  isRead: boolean;
  findInstanceByOwnerEmail(email: string): Promise<OwnedAccount | undefined>;
}): Promise<EitherResult<string>> {
  const url = URL.parse(request.url);
  if (!url) {
    const code = GlobalErrCode.DESKTOP_WEBREQUEST_AUTH_INVALID_URL;
    return err({ code, reason: 'failed to parse request url' });
  }
  const fail = (code: GlobalErrCode, reason: string) =>
    err({ code, reason: `${reason}: ${url.pathname}` });

  if (!isAllowedAccountResourceRequest(url)) {
    const code = GlobalErrCode.DESKTOP_WEBREQUEST_AUTH_UNSUPPORTED_RESOURCE;
    return fail(code, 'unsupported account resource at');
  }
  const owner = url.searchParams.get('e');
  if (!owner) {
    return fail(GlobalErrCode.DESKTOP_WEBREQUEST_AUTH_NO_OWNER_EMAIL, 'no owner email in url');
  }
  const account = await request.findInstanceByOwnerEmail(owner);
  if (!account) {
    const code = GlobalErrCode.DESKTOP_WEBREQUEST_AUTH_INSTANCE_NOT_FOUND;
    return fail(code, 'no account instance for owner at');
  }
  // The page would upload it, with a template for example, whoever has written the URL.
  if (request.isRead && releaseFileUrl(request.url, account.accountId) === '') {
    const code = GlobalErrCode.DESKTOP_WEBREQUEST_AUTH_UNSUPPORTED_RESOURCE;
    return fail(code, 'unsigned file of a mail at');
  }
  const mismatch = GlobalErrCode.DESKTOP_WEBREQUEST_AUTH_HOST_MISMATCH;
  const api = URL.parse(account.serverInfo.apiHost);
  if (!api) return fail(mismatch, 'invalid account mail server host at');
  // The scheme counts too: an http image in a mail would otherwise send the token unencrypted.
  if (api.origin !== url.origin) {
    return fail(mismatch, 'request host mismatch with account mail server at');
  }
  const token = await account.accessTokenManager.getAccessToken();
  if (token.isOk()) return token;
  const code = GlobalErrCode.DESKTOP_WEBREQUEST_AUTH_GET_TOKEN_FAILED;
  return err({ ...fail(code, 'get access token failed at').value, cause: token.value });
}
