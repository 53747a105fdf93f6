import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';
import type { AttachmentEntry } from '../records/mailRecords.ts';

/** A personal file has a `path`, an attachment of the draft an `attachmentId`. */
export interface MailMergeFile {
  name?: string;
  attachmentId?: string;
  path?: string;
}

export interface MailMergeMatchRow {
  rcpt: string;
  matchedAttachments?: MailMergeFile[];
  unmatchedAttachmentNames?: string[];
  errorMessage?: string;
}

/** Mail merge. `fileId` names the uploaded sheet. */
export interface MailMergeRequests {
  MailMergeUploadFile(parameters: {
    file: EnvironmentRelatedFile;
    rcptColumnName: string;
    attachmentColumnName?: string;
    variables?: string[];
  }): {
    fileId?: string;
    columns?: {
      name: string;
      data?: string[];
      errorMessages?: string[];
      errorValues?: string[];
    }[];
    warnings?: string[];
    errors?: string[];
  };
  /** The response is empty when the service kept no file. */
  MailMergeUploadAttachment(parameters: { file: EnvironmentRelatedFile }): {
    fileId?: string;
    fileName?: string;
    size?: number;
  };

  /** Creates a new data file. Its rows come in the sheet's order. */
  MailMergeMatchAttachments(parameters: {
    fileId: string;
    attachments: readonly { fileId: string; fileName: string; size: number }[];
  }): { fileId?: string; rows?: MailMergeMatchRow[] };
  MailMergePreview(parameters: { fileId: string; draftMailId: string; rowIndex: number }): {
    subject?: string;
    bodyHtml?: string;
    attachments?: MailMergeFile[];
    /** The draft's inline images, to which the body refers by content id. */
    resourceList?: AttachmentEntry[];
  };
  /** Doesn't report missing personal files. */
  MailMergeCheckSend(parameters: { fileId: string }): {
    failedRows?: { rcpt?: string; errorMessage?: string }[];
  };
}
