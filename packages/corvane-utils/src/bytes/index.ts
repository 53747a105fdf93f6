export * from './freeBytes.ts';
