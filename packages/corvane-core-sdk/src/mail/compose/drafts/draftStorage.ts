import type { BasicError, EitherResult } from 'corvane-err-utils';
import type { MailTrackingConfig } from '../../../globalConfig/mailTracking.ts';
import type { SendMailData, SendMailOption } from '../sendMailData.ts';

/** A file that the user attached from disk. It has either `content` or `error`. */
export interface LocalFileSnapshot {
  /** The attachment's id in its compose, and its `clientId` in the mail data. */
  id: string;
  filename: string;
  contentType: string;
  lastModified: number;
  size: number;
  forceAsBigAttachment?: boolean;
  /** A storage copies the bytes of a blob, which may refer to a file on disk. */
  content?: Blob | Uint8Array<ArrayBuffer>;
  error?: BasicError;
  /** Set once a saved draft has listed the file. */
  uploadedAttachmentId?: string;
}

/** The local backup of a compose whose draft the service could not take. */
export interface LocalDraftItem {
  id: string;
  /** Milliseconds since the epoch. */
  savedTime: number;
  sendMailData: SendMailData;
  sendMailOption: SendMailOption;
  mailTrackingConfig?: MailTrackingConfig;
  isMailMerge?: boolean;
  localFiles: LocalFileSnapshot[];
}

/** The local backups of one email address. */
export interface DraftStorage {
  /** Fails with `INDEXEDDB_DRAFT_STORAGE_NOT_FOUND` for an unknown id. */
  get(id: string): Promise<EitherResult<LocalDraftItem>>;
  list(): Promise<EitherResult<LocalDraftItem[]>>;
  /** Adds the backup, or replaces the one with the same id. */
  set(item: LocalDraftItem): Promise<EitherResult<undefined>>;
  /** Succeeds for an unknown id, too. */
  delete(id: string): Promise<EitherResult<undefined>>;
  clear(): Promise<EitherResult<undefined>>;
  /** Calls the listener after every change. Returns an unsubscribe function. */
  subscribe(listener: () => void): () => void;
}
