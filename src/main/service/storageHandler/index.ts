export * from './navigationHandlers.ts';
export * from './navigationRecords.ts';
