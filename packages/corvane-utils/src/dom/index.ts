export * from './mailBody/index.ts';
export * from './storage/index.ts';
