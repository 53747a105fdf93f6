export * from './createIpcRequestClient.ts';
