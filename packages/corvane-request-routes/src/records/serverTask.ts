import type { AsyncTaskStatus, MailRecallStatus } from 'corvane-interface';
import type { IUserProfile } from './mailRecords.ts';

/** Work that the service does in the background. */
export interface ServerTask {
  id?: string;
  taskType: 'MailRevokeRequest' | 'PackAttachmentsRequest';
  status: AsyncTaskStatus;
  /** Epoch milliseconds. */
  createTime: number;
  createMailRevokeTaskReq?: { mailId: string };
  packAttachmentsTaskReq?: { mailId: string; attachmentIds: string[] };
  /** The outcome, once the task has ended. */
  extend?: {
    /** The temporary path of an attachment package. */
    path?: string;
    recallStatus?: MailRecallStatus;
    /** The recipients from whom the mail could not be recalled. */
    failedRcpList?: IUserProfile[];
    /** Why, for each of their email addresses. */
    failedEmailList?: [email: string, reasonStatus: number][];
    errorMessage?: string;
  };
}
