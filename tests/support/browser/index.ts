export * from '../common/sampleAccounts.ts';
export * from '../common/unwrap.ts';
export * from './connectPageSdk.ts';
export * from './connectTestBackend.ts';
export * from './setUpCompose.ts';
