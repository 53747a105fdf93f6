export * from './createResourceContentStore.ts';
export type { Maintained } from './maintenance.ts';
export * from './removeRegisteredResourceContent.ts';
export type { StoreError } from './stage.ts';
export type { Committed, ResourceVersion } from './storeManifest.ts';
