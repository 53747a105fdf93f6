export * from './resolveEditorAttachmentUrl.ts';
export type * from './temporaryUpload.ts';
