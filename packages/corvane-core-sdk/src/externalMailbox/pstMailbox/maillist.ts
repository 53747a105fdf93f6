import type { BasicError } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { PstMailboxDeps, PstMailListItem, PstMailListQuery } from './pstRequests.ts';

export interface PstMailListValue {
  mailList: readonly PstMailListItem[];
  hasMore: boolean;
  isLoading: boolean;
  error?: BasicError;
}

/** A folder or a search result of an imported mailbox, loaded page by page. */
export class ExternalMailboxMailListReactiveModel extends ReactiveModel<PstMailListValue> {
  private readonly deps: PstMailboxDeps;
  private readonly query: PstMailListQuery;
  private readonly version = new VersionMutex();

  constructor(deps: PstMailboxDeps, query: PstMailListQuery) {
    super({ initValue: { mailList: [], hasMore: true, isLoading: true } });
    this.deps = deps;
    this.query = query;
    void this.reload();
  }

  /** Keeps the current rows until the first page has arrived. */
  reload(): Promise<void> {
    return this.loadAfter([]);
  }

  async loadMore(): Promise<void> {
    const { mailList, hasMore, isLoading } = this.value;
    if (hasMore && !isLoading) await this.loadAfter(mailList);
  }

  deactivate(): void {
    // An imported mailbox never changes, so there is nothing to stop.
  }

  private async loadAfter(kept: readonly PstMailListItem[]): Promise<void> {
    const { accountId, requestClient } = this.deps;
    const ticket = this.version.update();
    this.setValue({ ...this.value, isLoading: true, error: undefined });
    const last = kept.at(-1);
    const page = await requestClient.request('PSTMailboxQueryMailList', {
      ...this.query,
      accountId,
      after: last && { id: last.id, receivedDateTime: last.receivedDateTime },
    });
    if (ticket.isExpired()) return;
    this.setValue(
      page.isOk()
        ? { ...page.value, mailList: [...kept, ...page.value.mailList], isLoading: false }
        : { ...this.value, isLoading: false, error: page.value },
    );
  }
}
