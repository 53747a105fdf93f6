export * from './bridgeClient.ts';
export * from './bridgeFragment.ts';
export * from './bridgeModule.ts';
export type * from './bridgePage.ts';
export * from './bridgeProvider.ts';
export * from './fragmentContract.ts';
