export * from './AttachmentBox.tsx';
export { type AttachmentAction, AttachmentActionItem } from './attachmentActions.tsx';
export * from './ThumbnailImage.tsx';
