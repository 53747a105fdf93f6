import { NumericBoolean } from 'corvane-interface';
import type { RequestClient } from 'corvane-request-routes';
import { ReactiveModel } from 'corvane-utils';
import type { BaseDeps } from '../base/baseDeps.ts';
import type { DiskQuota } from './records.ts';

const retryDelayMs = 10_000;

/** A failed load is retried, because the service reports the quota unasked only when it changes. */
export class DiskQuotaModel extends ReactiveModel<DiskQuota> {
  override isDropFromCache = false;
  private readonly requestClient: RequestClient;
  private readonly unsubscribe: () => void;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
  private isDeactivated = false;

  constructor({
    requestClient,
    globalEventBus,
  }: Pick<BaseDeps, 'requestClient' | 'globalEventBus'>) {
    super({ initValue: { totalStorage: 0, usedStorage: 0 } });
    this.requestClient = requestClient;
    this.unsubscribe = globalEventBus.on('MailboxQuotaUpdate', (quota) => this.apply(quota));
    void this.load();
  }

  override deactivate(): void {
    this.isDeactivated = true;
    clearTimeout(this.retryTimer);
    this.unsubscribe();
  }

  private async load(): Promise<void> {
    // The service has no request for the quota alone.
    const result = await this.requestClient.request('NavigateGetTimerRefreshData', {
      forceRefreshQuota: NumericBoolean.True,
    });
    if (this.isDeactivated) return;
    if (result.isErr()) this.retryTimer = setTimeout(() => this.load(), retryDelayMs);
    else if (result.value?.mailboxQuota) this.apply(result.value.mailboxQuota);
  }

  private apply({ totalStorage, usedStorage }: DiskQuota): void {
    if (Number.isFinite(totalStorage) && Number.isFinite(usedStorage)) {
      this.setValue({ totalStorage, usedStorage });
    }
  }
}
