export * from './eventBus.ts';
export * from './eventNames.ts';
export type * from './globalEvents.ts';
export type * from './mailEvents.ts';
