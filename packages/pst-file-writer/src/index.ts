export { type WritePstOptions, type WrittenPst, writePst } from './api/writePst.ts';
export { toPSTFileWriterCause } from './binary/pstWriterError.ts';
export { validatePstUnicodeStringEncoding } from './ltp/pstString.ts';
export { isStorableTime } from './messaging/fileTime.ts';
export type {
  PstAttachment,
  PstInlineImage,
  PstMailbox,
  PstMessage,
  PstOrdinaryAttachment,
} from './messaging/pstMessage.ts';
export { snapshotPstAttachments } from './messaging/snapshotPstAttachments.ts';
export type { AttachmentSource } from './ndb/attachmentSource.ts';
export type { RandomAccessSink } from './ndb/randomAccessSink.ts';
export type { PstArchiveWriter, PstFolderRef } from './writer/archiveWriter.ts';
