export * from './computed.ts';
export * from './observable.ts';
export * from './versionMutex.ts';
export * from './watch.ts';
