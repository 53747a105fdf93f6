export type * from './hostTypes.ts';
export { type HostOptions, startHost } from './startHost.ts';
