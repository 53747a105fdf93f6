import { useReactiveValue } from 'corvane-component';
import {
  type CompleteUserSetting,
  completeUserSetting,
  type DomainConfig,
  type SwitchValues,
  type SystemEnv,
  userSettingDefaults,
} from 'corvane-core-sdk';
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { resolveAccountDomainConfigResources } from '#web/service/accountResources/resolveAccountDomainConfigResources.ts';
import { useCoreSDK } from '../host/coreSDK.tsx';
import { createRequiredContext } from '../host/createRequiredContext.ts';
import {
  type AttachmentUploadPermissions,
  type LocalAttachmentPicker,
  resolveUploadPermissions,
} from './uploadPermissions.ts';
import { useAccessPolicyPermissions } from './useAccessPolicyPermissions.ts';

export interface GlobalConfig {
  isInGlobalConfigProvider: boolean;
  systemEnv: SystemEnv;
  userSetting: CompleteUserSetting;
  domainConfig?: DomainConfig;
  features?: SwitchValues;
}

export const GlobalConfigContext = createContext<GlobalConfig>({
  isInGlobalConfigProvider: false,
  systemEnv: {},
  userSetting: userSettingDefaults,
});

const uploadsSeam = createRequiredContext<AttachmentUploadPermissions>(
  'Attachment upload permissions require GlobalConfigProvider',
);
export const AttachmentUploadPermissionsContext = uploadsSeam.Provider;
export const useAttachmentUploadPermissions = uploadsSeam.useValue;

const pickerSeam = createRequiredContext<LocalAttachmentPicker>(
  'Local attachment picker requires GlobalConfigProvider',
);
export const LocalAttachmentPickerContext = pickerSeam.Provider;
export const useLocalAttachmentPicker = pickerSeam.useValue;

/** Provides the server configuration and upload permissions of the current core SDK's account. */
export function GlobalConfigProvider({ children }: { children: ReactNode }) {
  const { globalConfigSDK, accountEndpoint } = useCoreSDK();
  const systemEnv = useReactiveValue(globalConfigSDK.getSystemEnvRM()).value.env;
  const stored = useReactiveValue(globalConfigSDK.getUserSettingRM()).value.userSetting;
  const userSetting = useMemo(() => completeUserSetting(stored), [stored]);
  const domain = useReactiveValue(globalConfigSDK.getDomainConfigRM()).value;
  const { features, isLoading } = useReactiveValue(globalConfigSDK.getFeaturesRM()).value;
  const { localAttachmentUpload } = useAccessPolicyPermissions();

  const domainConfig = useMemo(
    () =>
      domain.inited
        ? resolveAccountDomainConfigResources(domain.domainConfig, accountEndpoint).domainConfig
        : undefined,
    [domain, accountEndpoint],
  );
  const config = useMemo(
    () => ({ isInGlobalConfigProvider: true, systemEnv, userSetting, domainConfig, features }),
    [systemEnv, userSetting, domainConfig, features],
  );
  const { uploads, picker } = useMemo(
    () =>
      resolveUploadPermissions({
        localAttachmentUpload,
        normalUploadFeature: features.uploadNormalAttachmentAvailableFromOrg,
        areFeaturesLoading: isLoading,
        bigAttachEnable: systemEnv.booleanConfig?.bigAttachEnable,
      }),
    [localAttachmentUpload, features, isLoading, systemEnv],
  );

  return (
    <GlobalConfigContext value={config}>
      <AttachmentUploadPermissionsContext value={uploads}>
        <LocalAttachmentPickerContext value={picker}>{children}</LocalAttachmentPickerContext>
      </AttachmentUploadPermissionsContext>
    </GlobalConfigContext>
  );
}

function useGlobalConfig(hookName: string): GlobalConfig {
  const config = useContext(GlobalConfigContext);
  if (!config.isInGlobalConfigProvider) {
    throw new Error(`${hookName} must be used in GlobalConfigProvider`);
  }
  return config;
}

export function useGlobalEnv<Key extends keyof SystemEnv>(key: Key): SystemEnv[Key] {
  return useGlobalConfig('useGlobalEnv').systemEnv[key];
}

export function useUserSetting<Key extends keyof CompleteUserSetting>(
  key: Key,
): CompleteUserSetting[Key] {
  return useGlobalConfig('useUserSetting').userSetting[key];
}

/** All of them, for a page that edits some. */
export const useUserSettings = (): CompleteUserSetting =>
  useGlobalConfig('useUserSettings').userSetting;

export function useDomainConfig<Key extends keyof DomainConfig>(
  key: Key,
): DomainConfig[Key] | undefined {
  return useGlobalConfig('useDomainConfig').domainConfig?.[key];
}

/** A server feature's value; "true" means on. */
export function useFeatures(key: string): string | undefined {
  return useGlobalConfig('useFeatures').features?.[key];
}

/** The same for several server features: which of them are on. */
export function useSwitches<Name extends string>(names: readonly Name[]): Record<Name, boolean> {
  const { features } = useGlobalConfig('useSwitches');
  const switches = names.map((name) => [name, features?.[name] === 'true'] as const);
  return Object.fromEntries(switches) as Record<Name, boolean>;
}

/** Members for switches that `useSwitches` reads. */
export type Switches<Names extends readonly string[]> = Partial<Record<Names[number], boolean>>;
