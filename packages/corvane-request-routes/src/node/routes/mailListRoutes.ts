import type { EncodedListPage } from '../../contracts/mailListRequests.ts';
import type { MailListItem, SessionListItem } from '../../records/mailRecords.ts';
import { decodeSummary, type WithEncodedSummary } from '../mailSummary.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** The markup around a search hit. */
const searchMark = '<span class="mark">';

/** Lists of mails and conversations. Parameters meant for the local cache are not sent. */
export const createMailListRoutes: RouteFamily = ({ call }) => ({
  async MailQueryMailList({
    waitForComplete: _waitForComplete,
    mailSearchSource: _mailSearchSource,
    localMailSearchAddresses: _localMailSearchAddresses,
    ...query
  }) {
    const response = await call('MailQueryMailList', query);
    return response.applyOnOk((page) => toPage(page, query, toMailListItem));
  },

  async MailQuerySessionList({ waitForComplete: _waitForComplete, ...query }) {
    const response = await call('MailQuerySessionList', query);
    return response.applyOnOk((page) => toPage(page, query, decodeSummary<SessionListItem>));
  },
});

function toPage<Item, Page extends EncodedListPage<Item>>(
  { dataList, ...page }: Page,
  { offset, length }: { offset: number; length: number },
  decode: (item: WithEncodedSummary<Item>) => Item,
) {
  return { ...page, dataList: dataList.map(decode), hasMore: page.total > offset + length };
}

function toMailListItem(item: WithEncodedSummary<MailListItem>): MailListItem {
  const decoded = decodeSummary<MailListItem>(item);
  if (item.encSummary?.includes(searchMark)) decoded.encMarkedSummary = item.encSummary;
  return decoded;
}
