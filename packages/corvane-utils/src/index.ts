export * from './async/index.ts';
export * from './cache/index.ts';
export * from './languages/index.ts';
export * from './list/index.ts';
export * from './mailBox/index.ts';
export * from './mailText/index.ts';
export * from './observable/index.ts';
export * from './textCodec/index.ts';
