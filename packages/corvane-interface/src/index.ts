export * from './entity/index.ts';
export * from './global/index.ts';
export * from './monitor/index.ts';
export * from './request/index.ts';
export * from './requestKeys/index.ts';
export * from './sdk/index.ts';
export * from './utils/index.ts';
export * from './utils/mergeTables.ts';
