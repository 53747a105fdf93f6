export * from './calendar.ts';
export * from './storage.ts';
