export * from './autoDiscover.ts';
export * from './generateAutoDiscoverUrl.ts';
export * from './getServerEntryPointAndConfig.ts';
