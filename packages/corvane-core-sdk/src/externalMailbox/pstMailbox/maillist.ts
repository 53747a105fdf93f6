import type { LoadState } from '../../base/LoadingModel.ts';
import { PagedListReactiveModel } from '../../base/PagedListReactiveModel.ts';
import type { PstMailboxDeps, PstMailListItem, PstMailListQuery } from './pstRequests.ts';

export interface PstMailListValue extends LoadState {
  mailList: readonly PstMailListItem[];
  hasMore: boolean;
}

/** A folder or a search result of an imported mailbox, which never changes. */
export class ExternalMailboxMailListReactiveModel extends PagedListReactiveModel<
  PstMailListItem,
  unknown,
  PstMailListValue
> {
  constructor({ accountId, requestClient }: PstMailboxDeps, query: PstMailListQuery) {
    super(
      {
        async fetchPage({ held }) {
          const last = held.at(-1);
          const page = await requestClient.request('PSTMailboxQueryMailList', {
            ...query,
            accountId,
            after: last && { id: last.id, receivedDateTime: last.receivedDateTime },
          });
          return page.applyOnOk(({ mailList, hasMore }) => ({ entries: mailList, hasMore }));
        },
      },
      ({ entries: mailList, hasMore, isLoading, error }) => ({
        mailList,
        hasMore,
        isLoading,
        error,
      }),
    );
  }
}
