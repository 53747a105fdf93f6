export * from './createStreamHeaders.ts';
