export * from './filterRecover.ts';
export * from './typeGuards.ts';
export * from './uniqueList.ts';
