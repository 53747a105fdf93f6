export * from './assetsResolver.ts';
export * from './resolveFileTypeImageSrcPath.ts';
