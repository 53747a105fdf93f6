/*
 * Gets from the service what the cache lacks of a mail. One detail request brings the whole mail,
 * and a mail that asks for a password takes its HTML from a second request to the web-mail server.
 * Completing a cached mail runs the same path and then lays the fetched parts over the cached
 * copy.
 */
import {
  type BasicError,
  type EitherResult,
  GlobalErrCode,
  isBasicErrorType,
  isNetworkFailure,
  ok,
} from 'corvane-err-utils';
import {
  type CoreApiHttpClient,
  type CoreApiMail,
  CoreApiRequestClient,
} from 'corvane-incremental-sync';
import type { RequestClient } from 'corvane-request-routes';
import { transformCoreApiMailData } from './applyMailItem.ts';

export interface MailDetailClients {
  coreApiHttpClient: CoreApiHttpClient;
  /** Goes straight to the web-mail server, past the cache. */
  serviceClient: RequestClient;
}

/** Resolves to nothing for a mail that the service no longer has under this id. */
export async function compensationMailDetailFromServer(
  { coreApiHttpClient, serviceClient }: MailDetailClients,
  itemId: string,
  signal?: AbortSignal,
): Promise<EitherResult<CoreApiMail | undefined>> {
  const response = await new CoreApiRequestClient(coreApiHttpClient).requestMail(
    { itemId, onlyBody: false, processXss: true, needTag: true },
    signal,
  );
  if (response.isErr()) {
    // The 404 may come as the HTTP status or as the result code. Either one means an absent mail,
    // so callers get an empty success instead of an error.
    const { httpStatus, resultCode } = response.value;
    return httpStatus === 404 || resultCode === 404 ? ok(undefined) : response;
  }
  if (!response.value) return ok(undefined);
  const detail = transformCoreApiMailData(response.value);
  if (detail.extendHeaders?.['x-tervix-action-type'] !== 'inputPassword') return ok(detail);

  // Only the web-mail server renders the password form.
  const parameters = { mailId: itemId, full: 1 };
  const loaded = await serviceClient.request('MailLoadMail', parameters);
  return loaded.applyOnOk(({ data }) => ({ ...detail, bodyHTML: data?.body }));
}

/** Completes a cached mail with its body. Everything else is left to the synchronisation. */
export async function compensationMailBodyFromServer(
  clients: MailDetailClients,
  localMailDetail: CoreApiMail,
  signal?: AbortSignal,
): Promise<EitherResult<CoreApiMail | undefined>> {
  const fetched = await compensationMailDetailFromServer(clients, localMailDetail.itemId, signal);
  // Fetched headers win over cached ones of the same name, and the cached resource list stays when
  // the answer has none.
  return fetched.applyOnOk(
    (detail) =>
      detail && {
        ...localMailDetail,
        extendHeaders: { ...localMailDetail.extendHeaders, ...detail.extendHeaders },
        bodyHTML: detail.bodyHTML,
        bodyPlain: detail.bodyPlain,
        resourceList: detail.resourceList ?? localMailDetail.resourceList,
      },
  );
}

export function isMailFetchNetworkFailure({ code, cause }: BasicError): boolean {
  // A missing access token can itself result from a lost connection, so the code of its cause is
  // judged instead.
  const lackedToken = code === GlobalErrCode.REQUEST_ACCESS_TOKEN_EMPTY && isBasicErrorType(cause);
  return isNetworkFailure(lackedToken ? cause.code : code);
}
