export * from './createPstDataSource.ts';
export * from './createPstMailbodyEmbeddedAttachmentUriHandler.ts';
export { parseAttachmentId } from './query/attachmentIds.ts';
export * from './setupPstDataSource.ts';
export { findMailbox, isPstAccountId } from './utils/findMailbox.ts';
