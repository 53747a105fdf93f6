/*
 * Builds the addresses of two services that take a credential in the query. Customer service can't
 * be opened without its token, so a failure there is returned as an error; the quarantine address
 * is returned even if no ticket could be got.
 */
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';

export async function getVipCustomerServiceUrl(
  { requestClient }: { requestClient: RequestClient },
  { baseUrl }: { baseUrl: string },
): Promise<EitherResult<string>> {
  // URL.parse returns null for a malformed address instead of throwing, so a bad setting becomes
  // an error result before any request is sent.
  const url = URL.parse(baseUrl);
  if (!url)
    return err({ code: GlobalErrCode.REQUEST_PARAM_ERROR, reason: `Not a URL: ${baseUrl}` });
  const response = await requestClient.request('GetVipCustomerServiceId', {});
  return response.applyOnOk(({ token }) => {
    url.searchParams.append('token', token);
    return url.href;
  });
}

const getSsoTicket = (requestClient: RequestClient) =>
  requestClient.request('GetSsoTicket', { appId: 'quarantine_web' });

/** Without a ticket, the page asks the user to sign in. */
export async function resolveQuarantineUrlWithSsoTicket({
  language,
  managementEmail,
  requestClient,
  apiOrigin,
}: {
  language: string;
  managementEmail?: string;
  requestClient: RequestClient;
  apiOrigin: string;
}): Promise<string> {
  const url = new URL('quarantine', apiOrigin);
  url.searchParams.set('lang', language);
  // The address is encoded within the fragment: 'a+b@c' gives 'user/a%2Bb%40c'.
  url.hash = managementEmail ? `user/${encodeURIComponent(managementEmail)}` : 'user';
  const ticket = await getSsoTicket(requestClient);
  if (ticket.isOk()) url.searchParams.set('ssoTicket', ticket.value.ssoTicket);
  return url.href;
}
