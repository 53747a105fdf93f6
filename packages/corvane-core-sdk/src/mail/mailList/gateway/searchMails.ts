import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { RequestParameters, SearchResponse } from 'corvane-request-routes';
import type { MailMessage } from '../../records.ts';
import type { ListDeps } from '../core/ListModel.ts';
import { readGatewayRows } from '../core/readRows.ts';

/** The cursor that follows the last page. */
export const endCursor = '$';

/** How long the service may keep returning cached search results after a change. */
export const searchCacheMs = 1000;

export interface FoundMails extends SearchResponse {
  rows: MailMessage[];
  nextCursor: string;
}

/** Requests one page of a search. A missing cursor means the end, never the first page again. */
export async function searchMails(
  { requestClient }: Pick<ListDeps, 'requestClient'>,
  parameters: RequestParameters<'MailQueryMailListV2'>,
): Promise<EitherResult<FoundMails>> {
  const result = await requestClient.request('MailQueryMailListV2', parameters);
  return readGatewayRows('MailQueryMailListV2', result, ({ messages }) => messages).applyOnOk(
    (page) => ({ ...page, nextCursor: page.nextCursor || endCursor }),
  );
}

/** Gives the error of a mailbox that is not indexed yet a code that views can recognise. */
export function nameUnavailableIndex<Value>(result: EitherResult<Value>): EitherResult<Value> {
  return result.isErr() && result.value.code === 'rpc:search.dataUnavailable'
    ? err({ ...result.value, code: GlobalErrCode.MAIL_LIST_SEARCH_DATA_UNAVAILABLE })
    : result;
}
