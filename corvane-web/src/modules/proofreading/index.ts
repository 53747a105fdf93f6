export type * from './engine/CheckEngine.ts';
export * from './engine/checkKinds.ts';
export * from './engine/ranges.ts';
export type * from './engine/types.ts';
