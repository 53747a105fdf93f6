import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';

/** Mail templates and mail merge. */
export interface TemplateRequests {
  CreateUploadAttachmentSession(parameters: { id: string; attachment: unknown }): unknown;
  GetMailTemplateAttachmentDownloadUrl(parameters: { id: string; attachmentId: string }): {
    /** Relative to the API host. */
    location?: string;
  };

  MailMergeUploadFile(parameters: {
    file: EnvironmentRelatedFile;
    rcptColumnName: string;
    attachmentColumnName?: string;
    variables?: string[];
  }): {
    fileId?: string;
    columns?: {
      name: string;
      data?: unknown[];
      errorMessages?: unknown;
      errorValues?: unknown;
    }[];
    warnings?: unknown;
    errors?: unknown;
  };
  MailMergeUploadAttachment(parameters: { file: EnvironmentRelatedFile }): unknown;
}
