export * from './sanitize/index.ts';
