export type * from './AttachmentResourceAccessor.ts';
export * from './createDesktopAttachmentResourceAccessor.ts';
