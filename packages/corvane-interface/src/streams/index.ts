export type * from './conversationDigest.ts';
export * from './streamPaths.ts';
export * from './writingStream.ts';
