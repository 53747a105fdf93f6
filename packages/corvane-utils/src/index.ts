export * from './languages/index.ts';
export * from './mailBox/index.ts';
export * from './mailText/index.ts';
export * from './observable/index.ts';
