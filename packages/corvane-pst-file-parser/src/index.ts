export { isErrnoException, toError } from './format/PstFormatError.ts';
export type { MailFolderRecord } from './mailFolders.ts';
export { AttachMethod } from './objects/PstAttachment.ts';
export type { PstMessage, PstMessageAttachment } from './objects/PstMessage.ts';
export * from './openPstFile.ts';
