import { useReactiveModelResource } from 'corvane-component';
import type { BlackWhiteListReactiveModel, BlackWhiteListType } from 'corvane-core-sdk';
import { useEffect } from 'react';
import { useCoreSDK } from '../host/coreSDK.tsx';

/** A sender list with its operations; undefined in the first render. */
export function useBlackWhiteListModel(type: BlackWhiteListType) {
  const { settingsSDK: sdk } = useCoreSDK();
  const isWhite = type === 'white';
  const getModel = isWhite ? sdk.getWhitelistRM : sdk.getBlacklistRM;
  const { resource, connectReactiveModel } =
    useReactiveModelResource<BlackWhiteListReactiveModel>();
  useEffect(
    () => connectReactiveModel(() => ({ model: getModel() })),
    [connectReactiveModel, getModel],
  );

  return (
    resource && {
      ...resource.value,
      reload: () => resource.model.reload(),
      add: isWhite ? sdk.addWhiteList : sdk.addBlackList,
      delete: isWhite ? sdk.deleteWhiteList : sdk.deleteBlackList,
      clear: isWhite ? sdk.clearWhiteList : sdk.clearBlackList,
    }
  );
}
