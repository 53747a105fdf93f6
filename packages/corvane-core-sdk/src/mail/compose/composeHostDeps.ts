import type { CreateUploadFileToTemporaryStorageFn } from '../../attachment/temporaryUpload.ts';
import type { EventBackupStorage } from '../../calendar/compose/eventBackup.ts';
import type { MailParser } from './body/htmlParser.ts';
import type { FormBackupStorage, MailBackupStorage } from './drafts/backupStorage.ts';
import type {
  EmbedExternalAttachmentsInMailBody,
  ExtractExternalAttachmentsFromMailBody,
} from './external/externalAttachments.ts';

/** What the page supplies for writing and sending mail. */
export interface ComposeHostDeps {
  /** Opens the local backups of an email address. */
  getDraftStorage: (email: string) => MailBackupStorage;
  /** The same for the events and the forms that are being written. */
  getEventBackupStorage: (email: string) => EventBackupStorage;
  getFormBackupStorage: (email: string) => FormBackupStorage;
  createUploadFileToTemporaryStorageFn: CreateUploadFileToTemporaryStorageFn;
  htmlParser: MailParser;
  embedExternalAttachmentsInMailBody: EmbedExternalAttachmentsInMailBody;
  extractExternalAttachmentsFromMailBody: ExtractExternalAttachmentsFromMailBody;
  resolveWebMailServerReferenceMailIdsInBody: (html: string) => string[];
}
