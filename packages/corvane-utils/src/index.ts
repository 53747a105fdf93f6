export * from './observable/index.ts';
