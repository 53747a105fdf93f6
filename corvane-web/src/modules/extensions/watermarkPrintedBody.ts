import { ok } from 'corvane-err-utils';
import type { IMailData, RequestClient } from 'corvane-request-routes';
import i18next from 'i18next';
import { transformMailBodyFromExtensions } from './combineExtensions.ts';
import { createAccountExtensions } from './createAccountExtensions.ts';
import { getMailHeaders } from './mailHeaders.ts';

/** The body as the reading pane shows it, for the print window, which has no account SDK. */
export async function watermarkPrintedBody(
  requestClient: RequestClient,
  { mailId, body, html, clientExtraInfo }: IMailData,
): Promise<string | undefined> {
  if (!body || !html) return body;
  const { allExtensions, isMobile, gatewayRequest } = createAccountExtensions(requestClient);
  const host = {
    isMobile,
    request: { gateway: gatewayRequest },
    i18n: { getAppLanguage: () => i18next.language },
    mail: { getHeaders: async () => ok(getMailHeaders(clientExtraInfo)) },
  };
  const marked = await transformMailBodyFromExtensions(allExtensions, host, { mailId, body });
  return (marked.isOk() ? marked.value : undefined) ?? body;
}
