import { bindDeps } from '../base/bindDeps.ts';
import { keepModel } from '../base/keepModel.ts';
import { QueryReactiveModel } from '../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { RecentTemplateListReactiveModel } from './RecentTemplateListReactiveModel.ts';
import { TemplateListReactiveModel } from './TemplateListReactiveModel.ts';
import * as operations from './templateOperations.ts';
import type { TemplateDetail, TemplateType } from './templateRecords.ts';

/** List and detail models are new each time, and stop when their last listener leaves. */
export function createTemplateSDK(deps: SdkDeps) {
  const getRecent = keepModel(deps, () => new RecentTemplateListReactiveModel(deps));
  const getTemplateListRM = (params: { type: TemplateType; keyword?: string }) =>
    new TemplateListReactiveModel(deps, params);

  return {
    ...bindDeps(deps, { ...operations }),
    getTemplateListRM,
    searchTemplate: getTemplateListRM,

    getTemplateDetailRM: ({ templateId: id }: { templateId: string }) =>
      new QueryReactiveModel<{ data?: TemplateDetail }>({
        empty: {},
        fetch: async () =>
          (await operations.getTemplateDetail(deps, { id })).applyOnOk((data) => ({ data })),
      }),

    /** The account's one model. A failed load is retried. */
    getRecentTemplateList() {
      const model = getRecent();
      if (model.value.error) void model.loadData({ silent: true });
      return model;
    },
  };
}

export type TemplateSDK = ReturnType<typeof createTemplateSDK>;
