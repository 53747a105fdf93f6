import type { BasicError } from 'corvane-err-utils';
import type { MailAuditStatus } from 'corvane-request-routes';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import {
  convertResponseMailAuditDataItemToMailAuditInfo,
  type MailAuditInfo,
} from './mailAuditInfo.ts';
import { queryMailAuditList } from './queryMailAuditList.ts';

export interface MailAuditListValue {
  items: readonly MailAuditInfo[];
  total: number;
  hasMore: boolean;
  isLoading: boolean;
  /** `loadMore` retries. */
  error?: BasicError;
}

const pageSize = 50;
const emptyList: MailAuditListValue = { items: [], total: 0, hasMore: true, isLoading: false };

export class MailAuditListReactiveModel extends ReactiveModel<MailAuditListValue> {
  private readonly deps: SdkDeps;
  private readonly status: MailAuditStatus;
  private readonly version = new VersionMutex();
  private readonly unsubscribe: () => void;

  constructor(deps: SdkDeps, status: MailAuditStatus) {
    super({ initValue: emptyList });
    this.deps = deps;
    this.status = status;
    this.unsubscribe = deps.globalEventBus.on('MailAuditItemsRemove', ({ mailIds }) =>
      this.remove(mailIds),
    );
    void this.loadMore();
  }

  async loadMore(): Promise<void> {
    if (this.value.hasMore && !this.value.isLoading) await this.loadPage();
  }

  async reload(): Promise<void> {
    await this.loadPage(emptyList);
  }

  override deactivate(): void {
    this.unsubscribe();
  }

  private async loadPage(from = this.value): Promise<void> {
    const { status } = this;
    const ticket = this.version.update();
    const offset = from.items.length;
    this.setValue({ ...from, isLoading: true, error: undefined });
    const page = await queryMailAuditList(this.deps, { status, offset, length: pageSize });
    if (ticket.isExpired()) return;
    if (page.isErr()) return this.setValue({ ...this.value, isLoading: false, error: page.value });

    const { dataList = [], total } = page.value;
    // A mail held since the last page pushes rows that are already shown onto this one.
    const shown = new Set(from.items.map(({ mailId }) => mailId));
    const added = dataList
      .filter(({ mailId }) => !shown.has(mailId))
      .map((item) => convertResponseMailAuditDataItemToMailAuditInfo({ status, item }));
    const hasMore = added.length > 0 && offset + dataList.length < total;
    this.setValue({ items: [...from.items, ...added], total, hasMore, isLoading: false });
  }

  private remove(mailIds: readonly string[]): void {
    const { items, total, hasMore, isLoading } = this.value;
    const kept = items.filter(({ mailId }) => !mailIds.includes(mailId));
    if (kept.length < items.length) {
      this.setValue({ ...this.value, items: kept, total: total - (items.length - kept.length) });
    }
    // A page that is on its way was requested for an offset that has just shifted.
    if (isLoading || (kept.length === 0 && hasMore)) void this.loadPage();
  }
}
