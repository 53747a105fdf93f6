export * from './folderTable.ts';
export * from './initializeDataDB.ts';
export * from './mailTagTable.ts';
export * from './syncKeyTable.ts';
