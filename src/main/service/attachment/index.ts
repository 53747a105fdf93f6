export * from './attachmentScheme.ts';
export * from './attachmentSignature.ts';
export * from './attachmentSource.ts';
export * from './coreApiAttachmentStream.ts';
export * from './saveAttachment.ts';
export * from './serviceFileUrl.ts';
