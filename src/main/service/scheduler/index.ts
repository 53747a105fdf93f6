export * from './createBackgroundWorkScheduler.ts';
export * from './createOfflineStorageWorkScheduler.ts';
export * from './runStep.ts';
export type * from './schedulerTypes.ts';
