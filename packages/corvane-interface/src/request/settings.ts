import type { ValueOf } from '../utils/valueOf.ts';

export const SettingConfigOnOff = { On: '1', Off: '0' } as const;
export type SettingConfigOnOff = ValueOf<typeof SettingConfigOnOff>;

/** Whether mail programs sign in with passwords of their own. */
export const ClientPasswordOnOffSettings = {
  Disabled: '0',
  Enabled: '1',
  ForceEnabled: '2',
} as const;
export type ClientPasswordOnOffSettings = ValueOf<typeof ClientPasswordOnOffSettings>;
