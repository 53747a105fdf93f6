import type { SettingsV2 } from './settingsV2.ts';

/** General settings. */
export interface SettingsRequests {
  SettingsAntiSpamAddBlackWhiteList(parameters: { isWhite: boolean; address: string }): unknown;
  SettingsAntiSpamClearBlackWhiteList(parameters: { isWhite: boolean }): unknown;
  /** `addresses` is a JSON array. */
  SettingsAntiSpamDelBlackWhiteList(parameters: { isWhite: boolean; addresses: string }): unknown;
  SettingsAntiSpamGetBlackWhiteList(parameters: { isWhite: boolean }): {
    blackWhiteList?: { displayEmail: string }[];
  };
  SettingsV2GetSettings(parameters: { keys: string[] }): { settings?: Partial<SettingsV2> };
  SettingsV2UpdateSettings(parameters: { settings: Partial<SettingsV2> }): unknown;
  SettingGeneralUpdateSettings(parameters: {
    /** JSON text of the settings that change. */
    allSettings: string;
  }): unknown;
}
