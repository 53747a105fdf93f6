export * from './attachmentReference.ts';
export * from './previewMeta.ts';
export * from './resolveAttachmentDownloadUrl.ts';
