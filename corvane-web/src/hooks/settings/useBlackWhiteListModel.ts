import type { BlackWhiteListType } from 'corvane-core-sdk';
import { useCoreSDK } from '../host/coreSDK.tsx';
import { useModel } from '../resources/useModel.ts';

/** A sender list with its operations; undefined in the first render. */
export function useBlackWhiteListModel(type: BlackWhiteListType) {
  const { settingsSDK: sdk } = useCoreSDK();
  const isWhite = type === 'white';
  const getModel = isWhite ? sdk.getWhitelistRM : sdk.getBlacklistRM;
  const { model, value } = useModel(getModel);

  return (
    model && {
      ...value,
      reload: () => model.reload(),
      add: isWhite ? sdk.addWhiteList : sdk.addBlackList,
      delete: isWhite ? sdk.deleteWhiteList : sdk.deleteBlackList,
      clear: isWhite ? sdk.clearWhiteList : sdk.clearBlackList,
    }
  );
}
