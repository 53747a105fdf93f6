export { findPaths } from './app/paths.ts';
export type * from './hostTypes.ts';
export { type HostOptions, startHost } from './startHost.ts';
