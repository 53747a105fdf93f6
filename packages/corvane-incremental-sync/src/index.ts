export * from './CoreApiRequestClient.ts';
export * from './constants.ts';
export * from './convertRecords.ts';
export type * from './coreApiMail.ts';
export * from './createFolderSyncServiceV2.ts';
export * from './createMailItemsSyncService.ts';
export * from './createMailTagSyncServiceV2.ts';
export * from './mergeDataToStorage.ts';
export type * from './records.ts';
