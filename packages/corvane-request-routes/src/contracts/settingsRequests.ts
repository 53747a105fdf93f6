/** General settings. */
export interface SettingsRequests {
  SettingGeneralUpdateSettings(parameters: {
    /** JSON text of the settings that change. */
    allSettings: string;
  }): unknown;
}
