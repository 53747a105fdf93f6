import type { SettingsV2, UserSetting } from 'corvane-core-sdk';
import { settingsV2Defaults } from 'corvane-request-routes';
import { useCoreSDK } from '#web/hooks/index.ts';
import { type SaveResult, saveInParts } from './saveResult.ts';

type AccountSettings = UserSetting & SettingsV2;

/** Rejects page data with a member that isn't a setting, which the page would call saved all the same. */
type OnlySettings<Changes> = Record<Exclude<keyof Changes, keyof AccountSettings>, never>;

/** For `onSave`: saves settings of the account, each where it is declared. */
export function useSaveSettings() {
  const { globalConfigSDK, settingsSDK } = useCoreSDK();
  return <Changes extends Partial<AccountSettings>>(
    changes: Changes & OnlySettings<Changes>,
  ): Promise<SaveResult<Changes>> =>
    saveInParts<AccountSettings>(changes, (key) =>
      key in settingsV2Defaults
        ? settingsSDK.settingsV2.update
        : globalConfigSDK.updateUserSettingAsync,
    );
}
