export * from './apartFromEmbeddedFiles.ts';
export * from './bigAttachments.ts';
export * from './CoreApiMailUtils.ts';
export * from './mailFields.ts';
export * from './rewriteImageSources.ts';
export * from './transformSession.ts';
