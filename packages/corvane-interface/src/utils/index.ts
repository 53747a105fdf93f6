export * from './asyncTask.ts';
export type { LookupTable } from './lookupTable.ts';
export * from './specialBoolean.ts';
export type { ValueOf } from './valueOf.ts';
