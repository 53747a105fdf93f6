export * from './createOperationTracker.ts';
