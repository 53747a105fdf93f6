import { type EitherResult, ok } from 'corvane-err-utils';
import type { PeopleProfile } from 'corvane-request-routes';
import { QueryReactiveModel } from '../../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { entriesWhenLoaded } from '../entriesWhenLoaded.ts';
import { onContactsChange } from './onContactsChange.ts';

export class RecentRecipientListReactiveModel extends QueryReactiveModel<{
  entries: readonly PeopleProfile[];
}> {
  private readonly unsubscribe: () => void;

  constructor(deps: SdkDeps) {
    const { requestClient, globalEventBus } = deps;
    super({
      empty: { entries: [] },
      clearsOnError: true,
      async fetch() {
        const response = await requestClient.request('ContactsGetRecentRecipientList', {});
        return response.applyOnOk(({ dataList = [] }) => ({ entries: dataList }));
      },
      startReactive: (reload) => onContactsChange(deps, reload),
    });
    this.unsubscribe = globalEventBus.on('ContactClearRecentRecipientList', () =>
      this.clearRecentRecipientsList(),
    );
  }

  clearRecentRecipientsList(): void {
    // A running load would bring the cleared entries back.
    if (this.value.isLoading) void this.reload({ isSilence: true });
    this.setValue({ entries: [], isLoading: false });
  }

  override deactivate(): void {
    super.deactivate();
    this.unsubscribe();
  }
}

export function getRecentRecipientListRM(deps: SdkDeps) {
  return new RecentRecipientListReactiveModel(deps);
}

export function getAllRecentRecipientList(deps: SdkDeps) {
  return entriesWhenLoaded(getRecentRecipientListRM(deps), { timeoutMS: 10_000 });
}

export async function clearRecentRecipientList(deps: SdkDeps): Promise<EitherResult<undefined>> {
  const response = await deps.requestClient.request('ContactsClearRecentRecipientList', {});
  if (response.isErr()) return response;
  deps.globalEventBus.emit('ContactClearRecentRecipientList', {});
  return ok();
}
