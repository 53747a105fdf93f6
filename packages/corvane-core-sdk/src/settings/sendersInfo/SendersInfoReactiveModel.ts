import type { BasicError } from 'corvane-err-utils';
import type { SenderIdentities } from 'corvane-request-routes';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { SettingsDeps } from '../SettingsModel.ts';

export interface SendersInfo extends SenderIdentities {
  isLoading: boolean;
  error?: BasicError;
}

/** The addresses that the user may send from. A failed load keeps the last known ones. */
export class SendersInfoReactiveModel extends ReactiveModel<SendersInfo> {
  private readonly deps: SettingsDeps;
  private readonly mutex = new VersionMutex();
  private readonly unsubscribe: () => void;

  constructor(deps: SettingsDeps) {
    super({
      initValue: { alias: [], pop: [], mailBehalf: [], calendarBehalf: [], isLoading: true },
    });
    this.deps = deps;
    this.unsubscribe = deps.globalEventBus.on('PopAccountsUpdate', () => void this.reload());
    void this.reload();
  }

  async reload(): Promise<void> {
    const ticket = this.mutex.update();
    this.setValue({ ...this.value, isLoading: true, error: undefined });
    const response = await this.deps.requestClient.request('SettingGeneralGetSenders', {});
    if (ticket.isExpired()) return;
    if (response.isErr()) {
      this.setValue({ ...this.value, isLoading: false, error: response.value });
      return;
    }
    const { alias = [], pop = [], mailBehalf = [], calendarBehalf = [] } = response.value;
    this.setValue({ alias, pop, mailBehalf, calendarBehalf, isLoading: false });
  }

  override deactivate(): void {
    this.unsubscribe();
    this.mutex.update();
  }
}
