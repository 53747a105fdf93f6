export * from './createPstDataSource.ts';
export * from './createPstMailbodyEmbeddedAttachmentUriHandler.ts';
export * from './setupPstDataSource.ts';
export { findMailbox, isPstAccountId } from './utils/findMailbox.ts';
