export * from './lruCachePromiseFn.ts';
export * from './objWithCache.ts';
export * from './singletonCachePromiseFn.ts';
export * from './timedCacheFn.ts';
export * from './valueContainer.ts';
