export * from './createPSTMailSDK.ts';
export type { PstMailDetailValue } from './mailDetail.ts';
export type { PstMailListValue } from './maillist.ts';
export type * from './pstRequests.ts';
