export type { AttachmentMetadata } from './attachmentVersion.ts';
export * from './createOfflineCacheRuntime.ts';
export * from './fragments.ts';
export { type CacheExtent, hasRoomForCache } from './hasRoomForCache.ts';
export type * from './offlineCacheDependency.ts';
