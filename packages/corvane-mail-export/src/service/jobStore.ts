import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';

export type MailExportJobStatus = 'collecting' | 'syncing' | 'completed' | 'cancelled';

/** The export of one folder. Times are in milliseconds, and the range includes both ends. */
export interface MailExportJob {
  jobId: string;
  folderId: string;
  startTime: number;
  endTime: number;
  /** Where the folder's listing continues. */
  cursor: string;
  status: MailExportJobStatus;
  createdAt: number;
  updatedAt: number;
}

export interface MailExportQueueItem {
  jobId: string;
  stableMimeId: string;
  sequence: number;
  status: 'pending' | 'done' | 'skipped';
}

export interface JobChange {
  jobId: string;
  updatedAt: number;
}

export interface MailExportJobStore {
  createJob(job: MailExportJob): EitherResult<MailExportJob>;
  getJob(jobId: string): EitherResult<MailExportJob | undefined>;
  /** Succeeds without a change for a job that has ended. */
  cancelJob(change: JobChange): EitherResult<undefined>;
  updateJobStatus(
    change: JobChange & { expectedStatus: MailExportJobStatus; status: MailExportJobStatus },
  ): EitherResult<undefined>;
  /** Stores the ids and the cursor together or not at all. An id is queued once per job. */
  appendCollectedStableMimeIds(
    change: JobChange & { stableMimeIds: readonly string[]; nextCursor: string },
  ): EitherResult<undefined>;
  getPendingItems(query: { jobId: string; limit: number }): EitherResult<MailExportQueueItem[]>;
  countPendingItems(jobId: string): EitherResult<number>;
  markQueueItemDone(change: JobChange & { stableMimeId: string }): EitherResult<undefined>;
  markQueueItemSkipped(change: JobChange & { stableMimeId: string }): EitherResult<undefined>;
}

export function jobNotFound(jobId: string) {
  return err({ code: GlobalErrCode.MAIL_EXPORT_JOB_NOT_FOUND, reason: `job ${jobId} not found` });
}
