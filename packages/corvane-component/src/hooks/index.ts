export * from './useLifecycleTimeout.ts';
