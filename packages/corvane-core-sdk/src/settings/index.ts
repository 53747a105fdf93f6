export type { SecurityAnswers, VerificationCode } from './accountSecurity/identityChecks.ts';
export type * from './accountSecurity/securityModels.ts';
export type { MfaSettings } from './accountSecurity/securityOperations.ts';
export type * from './antiSpam/AntiSpamReactiveModel.ts';
export type * from './autoForward/AutoForwardReactiveModel.ts';
export {
  AutoReplyMaxLength,
  type AutoReplyReactiveModel,
} from './autoReply/AutoReplyReactiveModel.ts';
export type * from './blackWhiteList/BlackWhiteListReactiveModel.ts';
export { BlackWhiteListType } from './blackWhiteList/blackWhiteListOperations.ts';
export { type PopReceiveConfig, PopReceiveSetting } from './clientAccess/clientAccess.ts';
export type { SettingsSDK } from './createSettingsSDK.ts';
export type * from './internetCalendar/InternetCalendarSettingsReactiveModel.ts';
export type { UserReportListReactiveModel } from './logs/UserReportListReactiveModel.ts';
export type * from './mailFilterRules/MailFilterRule.ts';
export type { MigrateProcessData } from './migration/migrationOperations.ts';
export type * from './popAccounts/PopAccountsReactiveModel.ts';
export type { PopAccountInfo, PopAccountInput } from './popAccounts/popAccountInfo.ts';
export type { PopServerConfig } from './popAccounts/popPresets.ts';
export type { SettingsModel, SettingsValue } from './SettingsModel.ts';
export type * from './sendersInfo/SendersInfoReactiveModel.ts';
export type * from './settingsV2/createSettingsV2Store.ts';
export type * from './signatures/index.ts';
