export type { DetailCacheState } from './createMailDetailSDK.ts';
export type { ConfidentialMailParams, MailDetailParams } from './getMailDetailAsync.ts';
export type { SessionDetailData, SessionMail } from './loadSession.ts';
export * from './MailDetailReactiveModel.ts';
export * from './mailCalendarData.ts';
export { convertRPCMailDataToMailDetailData, type MailDetail } from './mailDetailData.ts';
export type { ReadReceiptParams } from './readReceipt.ts';
export type { LocalRecallStatus, RecallDetail } from './recallDetail.ts';
export * from './SessionDetailReactiveModel.ts';
