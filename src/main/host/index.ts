export { findPaths } from './app/paths.ts';
export { findSystemLanguages } from './app/systemLanguages.ts';
export { startTransfers } from './createTransfers.ts';
export { canHoldDataFolders, holdDataFolder } from './dataFolder.ts';
export type * from './hostTypes.ts';
export { loadDialogs } from './loadDialogs.ts';
export { refuseStart } from './refuseStart.ts';
export { type HostOptions, startBrowser, startHost } from './startHost.ts';
