import type { Database } from 'better-sqlite3';
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type JobChange,
  jobNotFound,
  type MailExportJob,
  type MailExportJobStore,
  type MailExportQueueItem,
} from 'corvane-mail-export';
import { messageOf } from '../../../utils/exceptions.ts';
import {
  createStatementCache,
  type PrepareStatement,
} from '../../storage/database/createDatabaseInstance.ts';
import { causeOf } from '../exportErrors.ts';

type Input<Name extends keyof MailExportJobStore> = Parameters<MailExportJobStore[Name]>[0];

const pendingItems = `mail_export_queue_item WHERE jobId = @jobId AND status = 'pending'`;

/** Every change is conditional on the job's status, so two steps can never both move a job. */
export class MailExportStore implements MailExportJobStore {
  readonly #connection: Database;
  readonly #prepare: PrepareStatement;

  constructor(connection: Database) {
    this.#connection = connection;
    this.#prepare = createStatementCache(connection);
  }

  createJob(job: MailExportJob) {
    return attempt(() => {
      this.#prepare(
        `INSERT INTO mail_export_job
           (jobId, folderId, startTime, endTime, cursor, status, createdAt, updatedAt)
         VALUES (@jobId, @folderId, @startTime, @endTime, @cursor, @status, @createdAt, @updatedAt)`,
      ).run(job);
      return ok(job);
    });
  }

  getJob(jobId: string) {
    const sql = 'SELECT * FROM mail_export_job WHERE jobId = ?';
    return attempt(() => ok(this.#prepare<MailExportJob>(sql).get(jobId)));
  }

  cancelJob(change: JobChange) {
    return attempt(() => {
      const { changes } = this.#prepare(
        `UPDATE mail_export_job SET status = 'cancelled', updatedAt = @updatedAt
         WHERE jobId = @jobId AND status IN ('collecting', 'syncing')`,
      ).run(change);
      if (changes > 0) return ok();
      const job = this.getJob(change.jobId);
      if (job.isErr()) return job;
      if (!job.value) return jobNotFound(change.jobId);
      const { status } = job.value;
      const hasEnded = status === 'completed' || status === 'cancelled';
      return hasEnded ? ok() : conflict(`cannot cancel job with status=${status}`);
    });
  }

  updateJobStatus(change: Input<'updateJobStatus'>) {
    return attempt(() => {
      const { changes } = this.#prepare(
        `UPDATE mail_export_job SET status = @status, updatedAt = @updatedAt
         WHERE jobId = @jobId AND status = @expectedStatus`,
      ).run(change);
      return changes > 0 ? ok() : conflict(`job status is not ${change.expectedStatus}`);
    });
  }

  appendCollectedStableMimeIds(change: Input<'appendCollectedStableMimeIds'>) {
    const { jobId, stableMimeIds, nextCursor, updatedAt } = change;
    const append = (): EitherResult<undefined> => {
      const { changes } = this.#prepare(
        `UPDATE mail_export_job SET cursor = ?, updatedAt = ?
         WHERE jobId = ? AND status = 'collecting'`,
      ).run(nextCursor, updatedAt, jobId);
      if (changes === 0) return conflict('job status is not collecting');
      // While a job collects all its items are pending, and naming the status uses the index.
      const highest = this.#prepare<{ sequence: number | null }>(
        `SELECT max(sequence) AS sequence FROM ${pendingItems}`,
      ).get({ jobId });
      let sequence = highest?.sequence ?? 0;
      const insert = this.#prepare(
        `INSERT INTO mail_export_queue_item
           (jobId, stableMimeId, sequence, status, createdAt, updatedAt)
         VALUES (?, ?, ?, 'pending', ?, ?) ON CONFLICT DO NOTHING`,
      );
      for (const id of stableMimeIds) insert.run(jobId, id, ++sequence, updatedAt, updatedAt);
      return ok();
    };
    return attempt(() => this.#connection.transaction(append)());
  }

  getPendingItems(query: Input<'getPendingItems'>) {
    const sql = `SELECT jobId, stableMimeId, sequence, status FROM ${pendingItems}
      ORDER BY sequence LIMIT @limit`;
    return attempt(() => ok(this.#prepare<MailExportQueueItem>(sql).all(query)));
  }

  countPendingItems(jobId: string) {
    const sql = `SELECT count(*) AS count FROM ${pendingItems}`;
    return attempt(() => ok(this.#prepare<{ count: number }>(sql).get({ jobId })?.count ?? 0));
  }

  markQueueItemDone(change: Input<'markQueueItemDone'>) {
    return this.#markQueueItem({ ...change, status: 'done' });
  }

  markQueueItemSkipped(change: Input<'markQueueItemSkipped'>) {
    return this.#markQueueItem({ ...change, status: 'skipped' });
  }

  #markQueueItem(change: JobChange & Pick<MailExportQueueItem, 'stableMimeId' | 'status'>) {
    return attempt(() => {
      const { changes } = this.#prepare(
        `UPDATE mail_export_queue_item SET status = @status, updatedAt = @updatedAt
         WHERE jobId = @jobId AND stableMimeId = @stableMimeId AND status = 'pending'
           AND EXISTS (SELECT 1 FROM mail_export_job WHERE jobId = @jobId AND status = 'syncing')`,
      ).run(change);
      return changes > 0 ? ok() : conflict('job is not syncing or queue item is not pending');
    });
  }
}

function attempt<T>(operation: () => EitherResult<T>): EitherResult<T> {
  try {
    return operation();
  } catch (exception) {
    return err(toMailExportStorageError(exception));
  }
}

function toMailExportStorageError(exception: unknown): BasicError {
  const reason = `MailExportStore: ${messageOf(exception)}`;
  return { code: GlobalErrCode.STORAGE_OP_ERROR, reason, ...causeOf(exception) };
}

function conflict(reason: string) {
  return err({ code: GlobalErrCode.MAIL_EXPORT_JOB_STATUS_CONFLICT, reason });
}
