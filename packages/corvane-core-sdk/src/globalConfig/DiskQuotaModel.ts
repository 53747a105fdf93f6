import { NumericBoolean } from 'corvane-interface';
import type { RequestClient } from 'corvane-request-routes';
import type { BaseDeps } from '../base/baseDeps.ts';
import { LoadingModel } from '../base/LoadingModel.ts';
import type { DiskQuota } from './records.ts';

export class DiskQuotaModel extends LoadingModel<DiskQuota, DiskQuota> {
  override isDropFromCache = false;
  protected override readonly isForAccount = true;
  readonly #requestClient: RequestClient;

  constructor({
    requestClient,
    globalEventBus,
  }: Pick<BaseDeps, 'requestClient' | 'globalEventBus'>) {
    super({
      initValue: { totalStorage: 0, usedStorage: 0, isLoading: true },
      modelTransformer: ({ totalStorage, usedStorage }) => ({ totalStorage, usedStorage }),
    });
    this.#requestClient = requestClient;
    this.addCleanup(globalEventBus.on('MailboxQuotaUpdate', (quota) => this.patch(quota)));
    void this.load();
  }

  protected override async fetch() {
    // The service has no request for the quota alone.
    const result = await this.#requestClient.request('NavigateGetTimerRefreshData', {
      forceRefreshQuota: NumericBoolean.True,
    });
    return result.applyOnOk(({ mailboxQuota = {} }) => mailboxQuota);
  }
}
