import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';
import type { MailTemplateRequests } from './mailTemplateRequests.ts';

/** Mail templates and mail merge. */
export interface TemplateRequests extends MailTemplateRequests {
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
}
