export { maxFoldersInRequest } from './batchFolderRequests.ts';
export type { BodyGap } from './createBodyGaps.ts';
export * from './createCoreApiMailClient.ts';
export type { ReadMark } from './createUnsentReadMarks.ts';
export type { FolderCacheProgress, MailChange, MailSyncEvents } from './FolderSyncStorage.ts';
export { isMailFetchNetworkFailure } from './fetchMailDetail.ts';
export type { MailWindow, WindowQuery } from './mailWindows.ts';
export type { CacheStepError, CacheTarget } from './offlineMailAccess.ts';
export * from './protectedMail.ts';
