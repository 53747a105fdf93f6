export * from './zTypeGuard.ts';
