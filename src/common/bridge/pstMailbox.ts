import type { PstRequestKey, PstRequests } from 'corvane-core-sdk/pst';
import type { BasicError, SerializedResult } from 'corvane-err-utils';

export const PstMailboxStatus = {
  Importing: 'importing',
  /** All mail is stored and can be read; search still misses some. */
  Indexing: 'indexing',
  Imported: 'imported',
  /** Readable, with an incomplete search index. The next start tries again. */
  IndexFailed: 'indexFailed',
  /** The import stopped and its mail was deleted; the entry only remains to tell the user. */
  Failed: 'failed',
  /** Only in events. */
  Deleted: 'deleted',
  /** Only in events: a status could not be stored. */
  Error: 'error',
} as const;

export function isPstMailboxReadable(status: string): boolean {
  const { Indexing, Imported, IndexFailed } = PstMailboxStatus;
  return status === Indexing || status === Imported || status === IndexFailed;
}

/** Counts mails. */
export interface PstImportProgress {
  processed: number;
  total: number;
}

export interface PstMailboxEntry {
  id: string;
  name: string;
  status: string;
  progress?: PstImportProgress;
  /** Why the import failed. */
  errorCode?: string;
  /** Imported mails that are missing or incomplete, because the file was damaged there. */
  damagedMailCount?: number;
}

export interface PstFileChoice {
  path: string;
  name: string;
  size: number;
}

export interface PstImportRequest {
  filePath: string;
  /** The file's name by default. */
  name?: string;
}

/** Imports PST files and manages the resulting mailboxes. */
export interface PstDataSourceContract {
  methods: {
    getMailboxList(): SerializedResult<PstMailboxEntry[]>;
    /** Shows the system's file dialog; absent when the user cancels it. */
    selectPSTFile(): SerializedResult<PstFileChoice | undefined>;
    /** Resolves once the import has started. Events report how it goes on. */
    importMailboxFromPST(request: PstImportRequest): SerializedResult<{ accountId: string }>;
    /** Stops a running import and removes its mailbox. */
    cancelImportMailboxFromPST(mailbox: { accountId: string }): SerializedResult<undefined>;
    removeMailbox(mailbox: { accountId: string }): SerializedResult<undefined>;
    updateMailboxDisplayName(mailbox: {
      accountId: string;
      name: string;
    }): SerializedResult<undefined>;
  };
  events: {
    pstMailboxStatusChanged: [
      change: { accountId: string; status: string; name?: string; error?: BasicError },
    ];
    pstMailboxNameUpdated: [change: { accountId: string; name: string }];
    /** The names of the mailboxes whose import the last end of the application has stopped. */
    pstImportsInterrupted: [names: string[]];
    pstMailboxImportProgress: [change: { accountId: string; progress: PstImportProgress }];
  };
}

export interface PstRequestClientContract {
  methods: {
    request(
      key: PstRequestKey,
      parameters: PstRequests[PstRequestKey]['parameters'],
    ): SerializedResult<PstRequests[PstRequestKey]['response']>;
  };
  events: Record<never, never>;
}
