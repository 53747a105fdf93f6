export * from './languages/index.ts';
export * from './observable/index.ts';
