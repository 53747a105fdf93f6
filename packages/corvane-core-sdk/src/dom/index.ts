export * from './createUploadFileToTemporaryStorageFn.ts';
export * from './htmlParser.ts';
