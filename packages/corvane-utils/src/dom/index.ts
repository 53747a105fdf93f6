export * from './document/index.ts';
export * from './mailBody/index.ts';
export * from './storage/index.ts';
