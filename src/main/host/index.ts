export { findPaths } from './app/paths.ts';
export { canHoldDataFolders, holdDataFolder } from './dataFolder.ts';
export type * from './hostTypes.ts';
export { type HostOptions, startHost } from './startHost.ts';
