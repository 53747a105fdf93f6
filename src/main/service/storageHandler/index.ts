export type * from './folderEditSteps.ts';
export * from './navigationHandlers.ts';
export * from './navigationRecords.ts';
