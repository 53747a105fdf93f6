import { type EitherResult, ok } from 'corvane-err-utils';
import { type Endpoint, requestEndpoints } from 'corvane-interface';
import type { EncodedListPage, MailListPage } from '../../contracts/mailListRequests.ts';
import type { MailListItem, SessionListItem } from '../../records/mailRecords.ts';
import { missingInResponse } from '../calls/missingInResponse.ts';
import { decodeSummary, type WithEncodedSummary } from '../mailSummary.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** The markup around a search hit. */
const searchMark = '<span class="mark">';

/** Lists of mails and conversations. Parameters meant for the local cache are not sent. */
export const createMailListRoutes: RouteFamily = ({ call }) => {
  async function requestPage<Item>(
    endpoint: Endpoint,
    query: { offset: number; length: number },
    decode: (item: WithEncodedSummary<Item>) => Item,
  ): Promise<EitherResult<MailListPage<Item>>> {
    const response = await call<EncodedListPage<Item>>(endpoint, query);
    if (response.isErr()) return response;
    const { dataList, ...rest } = response.value;
    // The server omits the list of an empty page, but then its total confirms that it is empty.
    const items = dataList ?? (rest.total <= query.offset ? [] : undefined);
    if (!Array.isArray(items)) return missingInResponse(endpoint, 'dataList');
    return ok({
      ...rest,
      dataList: items.filter(Boolean).map(decode),
      hasMore: rest.total > query.offset + query.length,
    });
  }

  return {
    MailQueryMailList: ({
      waitForComplete: _waitForComplete,
      mailSearchSource: _mailSearchSource,
      localMailSearchAddresses: _localMailSearchAddresses,
      ...query
    }) => requestPage(requestEndpoints.MailQueryMailList, query, toMailListItem),

    MailQuerySessionList: ({ waitForComplete: _waitForComplete, ...query }) =>
      requestPage(requestEndpoints.MailQuerySessionList, query, decodeSummary<SessionListItem>),
  };
};

function toMailListItem(item: WithEncodedSummary<MailListItem>): MailListItem {
  const decoded = decodeSummary<MailListItem>(item);
  if (item.encSummary?.includes(searchMark)) decoded.encMarkedSummary = item.encSummary;
  return decoded;
}
