export * from './localStateStore.ts';
export * from './localStorageItem.ts';
export * from './userIsolatedCacheObject.ts';
export * from './userIsolatedStorage.ts';
