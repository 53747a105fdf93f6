export * from './core/batch.ts';
export * from './core/Core.ts';
export * from './core/getUUID.ts';
export * from './core/reqIdleCallback.ts';
export * from './core/values.ts';
export * from './plugins/event.ts';
