import {
  type Switches,
  useFeatures,
  useSwitches,
  useUserSetting,
} from '../globalConfig/GlobalConfigProvider.tsx';
import { useServerAbility } from '../globalConfig/useServerAbility.ts';

const securitySwitches = [
  'riskLoginNotificationEnable',
  'disableClientPassword',
  /** Client passwords can expire and be edited. */
  'enableClientPasswordV2',
  'disableMfaSwitchAPI',
  'logoutAfterChangePassword',
  'enableLogoutWhenUntrustDevice',
  'enableMcpTokenExpiration',
] as const;

export interface SecurityFeatures extends Switches<typeof securitySwitches> {
  disableRiskLoginNotification?: boolean;
  enableSensitiveOperationAPI?: boolean;
  /** "v2" or "v3"; anything else selects the first operation-log page. */
  settingsUserReportVersion?: string;
}

export const useSecurityFeatures = (): SecurityFeatures => ({
  ...useSwitches(securitySwitches),
  enableSensitiveOperationAPI: useServerAbility().sensitiveOperationAPI,
  settingsUserReportVersion: useFeatures('settingsUserReportVersion'),
  disableRiskLoginNotification: useUserSetting('allowRiskLoginNotify') === false,
});
