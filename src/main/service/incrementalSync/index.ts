export * from './createAccountSync.ts';
export * from './createMailChangeAnnouncer.ts';
export * from './createNavigationSync.ts';
export * from './createSyncHttpClient.ts';
export type * from './syncEvents.ts';
