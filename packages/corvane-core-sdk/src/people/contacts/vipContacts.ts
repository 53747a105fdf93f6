/*
 * Keeps one shared list of VIP contacts and changes it through the service. Adding or removing
 * sends the addresses and, on success, emits an event; the list answers that event, like a contact
 * change, by loading itself again. Nothing is added to the entries locally, so they show what the
 * service last returned.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import type { PeopleProfile } from 'corvane-request-routes';
import { joinSubscriptions } from 'corvane-utils';
import { createModelCache, getOrCreateModel } from '../../base/createModelCache.ts';
import { QueryReactiveModel } from '../../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { entriesWhenLoaded } from '../entriesWhenLoaded.ts';
import { MaxCacheAge } from '../lookupCache.ts';
import { onContactsChange } from './onContactsChange.ts';

export class VipContactListReactiveModel extends QueryReactiveModel<{
  entries: readonly PeopleProfile[];
}> {
  constructor(deps: SdkDeps) {
    const { requestClient, globalEventBus } = deps;
    super({
      empty: { entries: [] },
      async fetch() {
        const response = await requestClient.request('ContactsGetVipContactList', {});
        return response.applyOnOk(({ dataList = [] }) => ({ entries: dataList }));
      },
      startReactive: (reload) =>
        joinSubscriptions(
          globalEventBus.subscribe({ VipContactAdd: reload, VipContactsRemove: reload }),
          // The list shows a contact under the name that the user gave it.
          onContactsChange(deps, reload),
        ),
    });
  }
}

export function createVipContactListAPI(deps: SdkDeps) {
  // There is one key, 'vipContactList', so one slot is enough. An idle list is dropped after
  // `MaxCacheAge` and created anew on the next call.
  const cache = createModelCache<VipContactListReactiveModel>(deps, {
    maxSize: 1,
    maxIdleMs: MaxCacheAge,
  });
  return {
    getVipContactListRM() {
      const create = () => new VipContactListReactiveModel(deps);
      // A list that has failed is handed out again and reloaded in the background, so the caller
      // may still see the old error at first. The `isLoading` check keeps several callers from
      // starting a reload each.
      const model = getOrCreateModel(cache, 'vipContactList', create);
      // Every open contact shares this list, so one failure would hide all stars.
      if (model.value.error && !model.value.isLoading) void model.reload();
      return model;
    },
    resetCache: () => cache.clear(),
  };
}

export function getAllVipContactList(deps: { getVipContactListRM(): VipContactListReactiveModel }) {
  return entriesWhenLoaded(deps.getVipContactListRM(), { timeoutMS: 10_000 });
}

type Contacts = { emails: readonly string[] };

/**
 * The request key and the event name have to belong together, which the two exports below see to.
 * On failure no event is sent and the list stays unchanged.
 */
async function changeVips(
  { requestClient, globalEventBus }: SdkDeps,
  key: 'ContactsAddVipContact' | 'ContactsRemoveVipContacts',
  eventName: 'VipContactAdd' | 'VipContactsRemove',
  { emails }: Contacts,
): Promise<EitherResult<undefined>> {
  // The service takes the addresses as one JSON string, while the event carries the array itself.
  const response = await requestClient.request(key, { emails: JSON.stringify(emails) });
  if (response.isErr()) return response;
  globalEventBus.emit(eventName, { emails });
  return ok();
}

export const addVipContact = (deps: SdkDeps, contacts: Contacts) =>
  changeVips(deps, 'ContactsAddVipContact', 'VipContactAdd', contacts);

export const removeVipContacts = (deps: SdkDeps, contacts: Contacts) =>
  changeVips(deps, 'ContactsRemoveVipContacts', 'VipContactsRemove', contacts);
