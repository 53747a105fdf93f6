import { QueryReactiveModel } from '../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';

interface RecentTemplates {
  /** Absent before the first response. */
  templates?: readonly { id: string; name: string }[];
}

export class RecentTemplateListReactiveModel extends QueryReactiveModel<RecentTemplates> {
  constructor({
    requestClient,
    globalEventBus,
  }: Pick<SdkDeps, 'requestClient' | 'globalEventBus'>) {
    super({
      empty: {},
      async fetch() {
        const response = await requestClient.request('GetRecentUsedTemplateList', {});
        return response.applyOnOk(({ templates }) => ({
          templates: templates?.map(({ id = '', name = '' }) => ({ id, name })),
        }));
      },
    });
    this.addCleanup(
      globalEventBus.subscribe({
        RecentTemplateListUpdated: () => void this.loadData({ silent: true }),
      }),
    );
  }

  loadData({ silent = false } = {}) {
    return this.reload({ isSilence: silent });
  }
}
