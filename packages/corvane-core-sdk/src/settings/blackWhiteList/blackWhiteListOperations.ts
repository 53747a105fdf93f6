/*
 * Sends the requests that read and change the two sender lists, and announces accepted changes.
 * The plain functions send one request each and emit nothing. The actions bind them to one list
 * and emit that list's event after success, so code that wants the list models to follow a change
 * has to go through the actions.
 */
import type { EitherResult } from 'corvane-err-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';

export const BlackWhiteListType = { black: 'black', white: 'white' } as const;
export type BlackWhiteListType = keyof typeof BlackWhiteListType;

/**
 * Each list has its own event names, so a listener for one list does not hear changes to the
 * other. The outer keys equal the list types, which lets a type serve as the index.
 */
export const BlackWhiteListEventName = {
  black: { add: 'BlackListAdd', delete: 'BlackListDelete', clear: 'BlackListClear' },
  white: { add: 'WhiteListAdd', delete: 'WhiteListDelete', clear: 'WhiteListClear' },
} as const;

export type BlackWhiteListDeps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;

type List = { dataType: BlackWhiteListType };

export async function getBlackWhiteList(
  { requestClient }: BlackWhiteListDeps,
  { dataType }: List,
): Promise<EitherResult<{ addresses: string[] }>> {
  const result = await requestClient.request('SettingsAntiSpamGetBlackWhiteList', {
    isWhite: dataType === 'white',
  });
  // A response without the field counts as an empty list.
  return result.applyOnOk(({ blackWhiteList = [] }) => ({
    addresses: blackWhiteList.map(({ displayEmail }) => displayEmail),
  }));
}

export function addItemIntoBlackWhiteList(
  { requestClient }: BlackWhiteListDeps,
  { dataType, address }: List & { address: string },
) {
  return requestClient.request('SettingsAntiSpamAddBlackWhiteList', {
    isWhite: dataType === 'white',
    address,
  });
}

export function delItemsFromBlackWhiteList(
  { requestClient }: BlackWhiteListDeps,
  { dataType, addresses }: List & { addresses: readonly string[] },
) {
  // The addresses travel as one JSON string: a.example and b.example are sent as
  // ["a.example","b.example"] in a single field.
  return requestClient.request('SettingsAntiSpamDelBlackWhiteList', {
    isWhite: dataType === 'white',
    addresses: JSON.stringify(addresses),
  });
}

export function clearBlackWhiteList({ requestClient }: BlackWhiteListDeps, { dataType }: List) {
  return requestClient.request('SettingsAntiSpamClearBlackWhiteList', {
    isWhite: dataType === 'white',
  });
}

/** The operations of one list; each announces its change on the event bus. */
export function createBlackWhiteListActions(
  deps: BlackWhiteListDeps,
  dataType: BlackWhiteListType,
) {
  const events = BlackWhiteListEventName[dataType];
  return {
    async add(address: string) {
      const result = await addItemIntoBlackWhiteList(deps, { dataType, address });
      // Emitted only on success, so a refused address does not enter a model. The one address is
      // wrapped in an array because listeners expect the same shape for adding and deleting.
      if (result.isOk()) deps.globalEventBus.emit(events.add, { addresses: [address] });
      return result;
    },
    async del(addresses: readonly string[]) {
      const result = await delItemsFromBlackWhiteList(deps, { dataType, addresses });
      if (result.isOk()) deps.globalEventBus.emit(events.delete, { addresses });
      return result;
    },
    async clear() {
      const result = await clearBlackWhiteList(deps, { dataType });
      // The event name already says which list is now empty, so the payload carries nothing.
      if (result.isOk()) deps.globalEventBus.emit(events.clear, {});
      return result;
    },
  };
}
