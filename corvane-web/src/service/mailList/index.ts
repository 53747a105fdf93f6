export * from './pageSizes.ts';
export * from './sessionMode.ts';
