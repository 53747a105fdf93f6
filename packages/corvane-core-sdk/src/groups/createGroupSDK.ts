import type { BasicError } from 'corvane-err-utils';
import { ReactiveModel } from 'corvane-utils';
import { keepModel } from '../base/keepModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';

export class GroupListReactiveModel extends ReactiveModel<{
  isLoading: boolean;
  error?: BasicError;
  groupList: readonly { email: string; name: string }[];
}> {
  private readonly deps: SdkDeps;

  constructor(deps: SdkDeps) {
    super({ initValue: { isLoading: true, groupList: [] } });
    this.deps = deps;
    void this.reload();
  }

  async reload(): Promise<void> {
    const response = await this.deps.requestClient.request('GroupGetGroupList', {});
    this.setValue(
      response.isOk()
        ? { isLoading: false, groupList: response.value.dataList ?? [] }
        : { ...this.value, isLoading: false, error: response.value },
    );
  }

  deactivate(): void {
    // It follows no event.
  }
}

export function createGroupSDK(deps: SdkDeps) {
  return { getGroupListRM: keepModel(deps, () => new GroupListReactiveModel(deps)) };
}
