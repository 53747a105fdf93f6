import { domainOf, emailKey } from 'corvane-spec';
import { useMemo } from 'react';
import { useFeatureSet } from '../featureSet/FeatureSetProvider.tsx';
import { useFeatures, useGlobalEnv, useUserSetting } from './GlobalConfigProvider.tsx';
import { useGrayConfig } from './useGrayConfig.ts';
import { useServerAbility } from './useServerAbility.ts';

export function useIsDelegatedAccess(): { isDelegatedAccess: boolean } {
  return { isDelegatedAccess: Boolean(useUserSetting('delegateLoginEmail')) };
}

/** Undefined until the configuration has loaded. */
export function useIsGroupEnable(): boolean | undefined {
  const switches = useGlobalEnv('booleanConfig');
  return switches && Boolean(switches.comboGroupEnable);
}

export function useIsOrgDirectoryEnable(): boolean {
  return useGlobalEnv('booleanConfig')?.contactCompanyEnable ?? false;
}

export function useIsOrgSharedContactsEnable(): boolean {
  const isAvailable = useFeatureSet().sharedContactsAvailableFromOrg !== false;
  return useGlobalEnv('booleanConfig')?.domainSharedContactsEnable === true && isAvailable;
}

/** Tests whether an email address lies outside the user's domain. */
export function useIsExternalAddress(): (address: string) => boolean {
  const email = useUserSetting('email');
  return useMemo(() => {
    return (address) =>
      email !== undefined && address.includes('@') && domainOf(address) !== domainOf(email);
  }, [email]);
}

export function useIsUserSettingReady(): boolean {
  return Boolean(useUserSetting('email'));
}

/** Tests whether an email address is one of the user's own. Undefined until they are known. */
export function useIsMyAddress(): ((address: string) => boolean) | undefined {
  const email = useUserSetting('email');
  const loginEmail = useUserSetting('loginEmail');
  const aliases = useUserSetting('aliases');
  return useMemo(() => {
    if (!email || !loginEmail) return undefined;
    const own = new Set([...(aliases ?? []), email, loginEmail].map(emailKey));
    return (address) => own.has(emailKey(address));
  }, [email, loginEmail, aliases]);
}

export function useDesktopOfflineEnabled(): boolean {
  return useGrayConfig().gray_enable_desktop_offline === 'true';
}

/** Whether the settings for assistant-protocol access tokens are offered. */
export function useEnableMcp(): boolean {
  const { mcpSettingApi } = useServerAbility();
  const isRolledOut = useGrayConfig().gray_mcp_setting === 'true';
  const isAllowedByOrg = useFeatures('MCPAvailableFromOrg') === 'true';
  const isAvailable = useFeatures('MCPAvailable') === 'true';
  return mcpSettingApi && (isRolledOut || (isAllowedByOrg && isAvailable));
}
