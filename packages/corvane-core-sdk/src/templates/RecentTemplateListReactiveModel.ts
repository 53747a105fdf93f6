import type { BasicError } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';

export interface RecentTemplateListValue {
  /** Absent after a failed load. */
  templates?: readonly { id: string; name: string }[];
  isLoading: boolean;
  error?: BasicError;
}

type Deps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;

const loading: RecentTemplateListValue = { templates: [], isLoading: true };

export class RecentTemplateListReactiveModel extends ReactiveModel<RecentTemplateListValue> {
  private readonly deps: Deps;
  private readonly versions = new VersionMutex();
  private readonly unsubscribe: () => void;

  constructor(deps: Deps) {
    super({ initValue: loading });
    this.deps = deps;
    void this.loadData();
    this.unsubscribe = deps.globalEventBus.subscribe({
      RecentTemplateListUpdated: () => void this.loadData({ silent: true }),
    });
  }

  async loadData({ silent = false } = {}): Promise<void> {
    if (!silent) this.setValue(loading);
    const ticket = this.versions.update();
    const response = await this.deps.requestClient.request('GetRecentUsedTemplateList', {});
    if (ticket.isExpired()) return;
    if (response.isErr()) return this.setValue({ isLoading: false, error: response.value });
    const templates = response.value.templates?.map(({ id = '', name = '' }) => ({ id, name }));
    this.setValue({ isLoading: false, templates });
  }

  deactivate(): void {
    this.unsubscribe();
  }
}
