export * from './createIpcRequestClient.ts';
export * from './encryptAttachment.ts';
