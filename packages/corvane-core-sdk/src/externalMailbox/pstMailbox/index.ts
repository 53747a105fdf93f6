export * from './createPSTMailSDK.ts';
export type { PstMailListValue } from './maillist.ts';
export type * from './pstRequests.ts';
