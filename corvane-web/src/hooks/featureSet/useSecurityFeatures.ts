import { useMemo } from 'react';
import { useFeatures, useUserSetting } from '../globalConfig/GlobalConfigProvider.tsx';
import { useServerAbility } from '../globalConfig/useServerAbility.ts';
import type { FeatureSet } from './FeatureSet.ts';

/** The switches of the account-security pages. */
export function useSecurityFeatures(): Partial<FeatureSet> {
  const enableSensitiveOperationAPI = useServerAbility().sensitiveOperationAPI;
  const settingsUserReportVersion = useFeatures('settingsUserReportVersion');
  const riskLoginNotificationEnable = useFeatures('riskLoginNotificationEnable') === 'true';
  const disableRiskLoginNotification = useUserSetting('allowRiskLoginNotify') === false;
  const disableClientPassword = useFeatures('disableClientPassword') === 'true';
  const enableClientPasswordV2 = useFeatures('enableClientPasswordV2') === 'true';
  const disableMfaSwitchAPI = useFeatures('disableMfaSwitchAPI') === 'true';
  const logoutAfterChangePassword = useFeatures('logoutAfterChangePassword') === 'true';
  const enableLogoutWhenUntrustDevice = useFeatures('enableLogoutWhenUntrustDevice') === 'true';
  const enableMcpTokenExpiration = useFeatures('enableMcpTokenExpiration') === 'true';
  return useMemo(
    () => ({
      enableSensitiveOperationAPI,
      settingsUserReportVersion,
      riskLoginNotificationEnable,
      disableRiskLoginNotification,
      disableClientPassword,
      enableClientPasswordV2,
      disableMfaSwitchAPI,
      logoutAfterChangePassword,
      enableLogoutWhenUntrustDevice,
      enableMcpTokenExpiration,
    }),
    [
      enableSensitiveOperationAPI,
      settingsUserReportVersion,
      riskLoginNotificationEnable,
      disableRiskLoginNotification,
      disableClientPassword,
      enableClientPasswordV2,
      disableMfaSwitchAPI,
      logoutAfterChangePassword,
      enableLogoutWhenUntrustDevice,
      enableMcpTokenExpiration,
    ],
  );
}
