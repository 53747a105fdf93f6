export * from './streamPaths.ts';
export * from './writingStream.ts';
