export * from './autologPlugin.ts';
export * from './elementText.ts';
export * from './pathInfo.ts';
export * from './registry.ts';
export * from './rules.ts';
export * from './run.ts';
export type * from './types.ts';
