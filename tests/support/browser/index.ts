export * from '../common/sampleAccounts.ts';
export * from '../common/unwrap.ts';
export * from './connectTestBackend.ts';
