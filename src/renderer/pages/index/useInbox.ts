import { useReactiveValue } from 'corvane-component';
import type { MailListItem } from 'corvane-request-routes';
import { type ListPage, SimpleListReactiveModel } from 'corvane-utils';
import { useEffect, useMemo } from 'react';
import { createIpcRequestClient } from '../../requestClient/index.ts';
import { useNetworkStatus } from './useNetworkStatus.ts';

const inboxFolderId = '2';
const pageLength = 50;

/**
 * The mails of an account's inbox, newest first; they are requested again when the service is back.
 */
export function useInbox(accountId: string) {
  const isOffline = useNetworkStatus() === 'abnormal';
  const model = useMemo(() => createInboxModel(accountId), [accountId]);
  const { value } = useReactiveValue(model);

  useEffect(() => {
    if (!isOffline) void model.reload({ silent: true });
  }, [model, isOffline]);

  return { ...value, reload: () => model.reload() };
}

function createInboxModel(accountId: string): SimpleListReactiveModel<MailListItem> {
  const { request } = createIpcRequestClient(accountId);
  const query = JSON.stringify({ folderId: inboxFolderId });

  const getPage = async (offset: number) => {
    const response = await request('MailQueryMailList', { query, offset, length: pageLength });
    return response.applyOnOk(({ dataList, total, hasMore }): ListPage<MailListItem> => {
      const next = offset + dataList.length;
      return { data: dataList, total, ...(hasMore && { loadMore: () => getPage(next) }) };
    });
  };
  return new SimpleListReactiveModel({ getList: () => getPage(0) });
}
