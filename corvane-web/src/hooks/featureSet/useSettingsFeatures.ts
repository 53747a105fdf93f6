import type { SafeTimeZoneInfo } from 'corvane-utils';
import { useMemo } from 'react';
import { useGlobalEnv } from '../globalConfig/GlobalConfigProvider.tsx';
import { useServerAbility } from '../globalConfig/useServerAbility.ts';
import { type ProxyAccessSettingsConfig, parseProxyAccessSettingsConfig } from './configParsers.ts';
import type { LocalDataServices } from './localDataServices.ts';

export interface SettingsFeatures {
  proxyAccessSettings?: ProxyAccessSettingsConfig;
  enableTimeZoneV2?: boolean;
  /** An edition can fix the main time zone. */
  forceMainTimeZone?: SafeTimeZoneInfo;
  enableTimeZoneChangeReminderSetting?: boolean;
  localData?: LocalDataServices;
  enableMigrateWeChatQrCodeLoginApi?: boolean;
  enableMigrationV1?: boolean;
  enableV2MigrateAPI?: boolean;
}

export function useSettingsFeatures(): SettingsFeatures {
  const proxyAccess = useGlobalEnv('stringConfig')?.proxyAccessSettings;
  return {
    enableTimeZoneV2: useServerAbility().timeZoneV2Setting,
    proxyAccessSettings: useMemo(() => parseProxyAccessSettingsConfig(proxyAccess), [proxyAccess]),
  };
}
