export * from './buildComposeAttachmentDownloadUrl.ts';
export type { AttachmentSDK } from './createAttachmentSDK.ts';
export type { PreviewableAttachment } from './getPreviewMeta.ts';
export * from './resolveEditorAttachmentUrl.ts';
export type * from './temporaryUpload.ts';
