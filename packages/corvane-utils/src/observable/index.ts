export * from './computed.ts';
export * from './joinSubscriptions.ts';
export * from './observable.ts';
export * from './versionMutex.ts';
export * from './watch.ts';
