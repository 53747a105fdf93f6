import { requestEndpoints } from 'corvane-interface';
import type { MailListItem, SessionListItem } from '../../records/mailRecords.ts';
import { decodeSummary, type WithEncodedSummary } from '../mailSummary.ts';
import type { RouteFamily } from './RouteFamily.ts';

interface EncodedPage<Item> {
  dataList?: WithEncodedSummary<Item>[];
  total: number;
}

/** Marks what a search has found. */
const searchMark = '<span class="mark">';

/** Lists of mails and conversations, without what only a local cache understands. */
export const createMailListRoutes: RouteFamily = ({ call }) => ({
  async MailQueryMailList({
    waitForComplete: _waitForComplete,
    mailSearchSource: _mailSearchSource,
    localMailSearchAddresses: _localMailSearchAddresses,
    ...query
  }) {
    const endpoint = requestEndpoints.MailQueryMailList;
    const response = await call<EncodedPage<MailListItem>>(endpoint, query);
    return response.applyOnOk(({ dataList = [], ...rest }) => ({
      ...rest,
      dataList: dataList.map(toMailListItem),
      hasMore: isMoreBehind(query, rest.total),
    }));
  },

  async MailQuerySessionList({ waitForComplete: _waitForComplete, ...query }) {
    const endpoint = requestEndpoints.MailQuerySessionList;
    const response = await call<EncodedPage<SessionListItem>>(endpoint, query);
    return response.applyOnOk(({ dataList = [], ...rest }) => ({
      ...rest,
      dataList: dataList.map((item) => decodeSummary<SessionListItem>(item)),
      hasMore: isMoreBehind(query, rest.total),
    }));
  },
});

function toMailListItem(item: WithEncodedSummary<MailListItem>): MailListItem {
  const decoded = decodeSummary<MailListItem>(item);
  if (item.encSummary?.includes(searchMark)) decoded.encMarkedSummary = item.encSummary;
  return decoded;
}

/** The web-mail server never says by itself that more follows. */
function isMoreBehind(page: { offset: number; length: number }, total: number): boolean {
  return total > page.offset + page.length;
}
