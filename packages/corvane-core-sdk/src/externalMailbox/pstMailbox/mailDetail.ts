import type { BasicError } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { PstMailboxDeps, PstMailDetail } from './pstRequests.ts';

export interface PstMailDetailValue {
  isLoading: boolean;
  detail?: PstMailDetail;
  error?: BasicError;
}

export class ExternalMailboxMailDetailReactiveModel extends ReactiveModel<PstMailDetailValue> {
  override isDropFromCache = false;
  private readonly deps: PstMailboxDeps;
  private readonly mailId: string;
  private readonly version = new VersionMutex();

  constructor(deps: PstMailboxDeps, { mailId }: { mailId: string }) {
    super({ initValue: { isLoading: true } });
    this.deps = deps;
    this.mailId = mailId;
    void this.reload();
  }

  async reload(): Promise<void> {
    const { isLoading, detail } = this.value;
    if (!isLoading) this.setValue({ isLoading: true, detail });
    const { accountId, requestClient } = this.deps;
    const ticket = this.version.update();
    const result = await requestClient.request('PSTMailboxGetMailDetail', {
      accountId,
      mailId: this.mailId,
    });
    if (ticket.isExpired()) return;
    this.setValue({
      isLoading: false,
      ...(result.isOk() ? { detail: result.value } : { error: result.value }),
    });
  }

  deactivate(): void {
    // An imported mail never changes, so there is nothing to stop.
  }
}
