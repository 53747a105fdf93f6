export * from './createLocalMailSearch.ts';
