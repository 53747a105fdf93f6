/*
 * Loads the recent recipients into a reactive list that reloads when contacts change. Clearing
 * goes to the service first and then reaches open lists through a global event, so lists that know
 * nothing of each other empty together.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import type { PeopleProfile } from 'corvane-request-routes';
import { QueryReactiveModel } from '../../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { entriesWhenLoaded } from '../entriesWhenLoaded.ts';
import { onContactsChange } from './onContactsChange.ts';

export class RecentRecipientListReactiveModel extends QueryReactiveModel<{
  entries: readonly PeopleProfile[];
}> {
  constructor(deps: SdkDeps) {
    const { requestClient, globalEventBus } = deps;
    super({
      empty: { entries: [] },
      async fetch() {
        const response = await requestClient.request('ContactsGetRecentRecipientList', {});
        return response.applyOnOk(({ dataList = [] }) => ({ entries: dataList }));
      },
      startReactive: (reload) => onContactsChange(deps, reload),
    });
    // Subscribed from construction on and released by the cleanup, apart from the reload
    // subscription in `startReactive`.
    this.addCleanup(
      globalEventBus.on('ContactClearRecentRecipientList', () => this.clearRecentRecipientsList()),
    );
  }

  clearRecentRecipientsList(): void {
    this.commit({ entries: [] });
  }
}

/**
 * Makes a new model on each call; nothing is shared or cached here.
 */
export function getRecentRecipientListRM(deps: SdkDeps) {
  return new RecentRecipientListReactiveModel(deps);
}

export function getAllRecentRecipientList(deps: SdkDeps) {
  return entriesWhenLoaded(getRecentRecipientListRM(deps), { timeoutMS: 10_000 });
}

export async function clearRecentRecipientList(deps: SdkDeps): Promise<EitherResult<undefined>> {
  const response = await deps.requestClient.request('ContactsClearRecentRecipientList', {});
  if (response.isErr()) return response;
  // Sent only after the service has agreed, so a failed request leaves the lists as they are.
  deps.globalEventBus.emit('ContactClearRecentRecipientList', {});
  return ok();
}
