import { useReactiveValue } from 'corvane-component';
import type { SettingsModel } from 'corvane-core-sdk';
import { useCoreSDK } from '#web/hooks/index.ts';

export function useSettingsModel<Data extends object>(model: SettingsModel<Data>) {
  return { value: useReactiveValue(model).value, reload: () => model.reload() };
}

export const useAccountSecurityInfo = () =>
  useSettingsModel(useCoreSDK().settingsSDK.getAccountSecurityInfoRM());

export const useClientPasswordList = () =>
  useSettingsModel(useCoreSDK().settingsSDK.getClientPasswordListRM());

export const useClientPasswordListV2 = () =>
  useSettingsModel(useCoreSDK().settingsSDK.getClientPasswordListV2RM());

export const useOtpList = () => useSettingsModel(useCoreSDK().settingsSDK.getOtpListRM());

export function useWechatInfo() {
  const { value, reload } = useSettingsModel(useCoreSDK().settingsSDK.getWechatInfoRM());
  return { ...value, reload };
}
