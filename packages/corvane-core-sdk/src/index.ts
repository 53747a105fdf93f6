export * from './attachment/index.ts';
export type { CoreSdkHostDeps } from './base/baseDeps.ts';
export type { CreationForm } from './base/CreationGuard.ts';
export { refreshData } from './base/followFailedWrites.ts';
export { retryFailedLoads } from './base/LoadRetries.ts';
export type { SdkDeps } from './base/sdkDeps.ts';
export { toBareText } from './base/toBareText.ts';
export * from './calendar/index.ts';
export * from './createCoreSdkInstance.ts';
export * from './drive/index.ts';
export * from './events/index.ts';
export * from './globalConfig/index.ts';
export type * from './log/createLogSDK.ts';
export * from './mail/compose/index.ts';
export * from './mail/constants/index.ts';
export type { MailSDK } from './mail/createMailSDK.ts';
export * from './mail/mailActions/index.ts';
export * from './mail/mailAuditList/index.ts';
export * from './mail/mailDetail/index.ts';
export * from './mail/mailList/index.ts';
export * from './mail/nav/index.ts';
export type * from './mail/records.ts';
export type {
  MailSendStatusParams,
  MailSendStatusSummary,
} from './mail/sendStatus/deliveryStatus.ts';
export type { BannerNotice } from './notice/getBannerNoticeList.ts';
export type { QuarantineAccount } from './notice/QuarantineAccountsReactiveModel.ts';
export * from './people/index.ts';
export type { ServerTaskReactiveModel } from './serverTask/ServerTaskReactiveModel.ts';
export * from './settings/index.ts';
export type * from './templates/index.ts';
export * from './utils/index.ts';
