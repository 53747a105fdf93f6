import { NumericBoolean } from 'corvane-interface';
import { ReactiveModel } from 'corvane-utils';
import type { BaseDeps } from '../base/baseDeps.ts';
import type { DiskQuota } from './records.ts';

export class DiskQuotaModel extends ReactiveModel<DiskQuota> {
  override isDropFromCache = false;
  private readonly unsubscribe: () => void;

  constructor({
    requestClient,
    globalEventBus,
  }: Pick<BaseDeps, 'requestClient' | 'globalEventBus'>) {
    super({ initValue: { totalStorage: 0, usedStorage: 0 } });
    this.unsubscribe = globalEventBus.on('MailboxQuotaUpdate', (quota) => this.apply(quota));
    // The service has no request for the quota alone.
    void requestClient
      .request('NavigateGetTimerRefreshData', { forceRefreshQuota: NumericBoolean.True })
      .then((result) => {
        if (result.isOk() && result.value?.mailboxQuota) this.apply(result.value.mailboxQuota);
      });
  }

  override deactivate(): void {
    this.unsubscribe();
  }

  private apply({ totalStorage, usedStorage }: DiskQuota): void {
    if (Number.isFinite(totalStorage) && Number.isFinite(usedStorage)) {
      this.setValue({ totalStorage, usedStorage });
    }
  }
}
