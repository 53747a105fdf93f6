export type * from './aiPower.ts';
