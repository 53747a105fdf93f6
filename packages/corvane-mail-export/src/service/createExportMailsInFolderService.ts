/*
 * Exports the mail of folders in two phases, with all progress kept in the job store. A job starts
 * as `collecting`, where pages of mail ids are queued, moves to `syncing`, where the queued mails
 * are loaded and written, and ends as `completed` or `cancelled`. `runPhase` repeats one step
 * while the job stays in the phase, and each step returns the job as read back from the store.
 * `start` collects for all jobs before it writes the first mail, so the totals are known by then.
 */
import { setImmediate } from 'node:timers/promises';
import { type BasicError, type EitherResult, ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import type { ExportedMail } from '../pstMailExportWriter.ts';
import {
  jobNotFound,
  type MailExportJob,
  type MailExportJobStatus,
  type MailExportJobStore,
  type MailExportQueueItem,
} from './jobStore.ts';

const COLLECTION_PAGE_SIZE = 50;
const MAIL_DETAIL_CONCURRENCY = 8;
const BATCH_SIZE = 200;

type JobRange = Pick<MailExportJob, 'folderId' | 'startTime' | 'endTime'>;
type JobResult = EitherResult<MailExportJob>;

export type ListFolderMailStableMimeIds = (
  page: JobRange & { cursor: string; size: number },
) => Promise<EitherResult<{ stableMimeIds: string[]; nextCursor: string; hasMore: boolean }>>;

/** Decides about a mail that failed to load or to be written; "fail" ends the run. */
export type HandleMailFailure = (failure: {
  item: MailExportQueueItem;
  error: BasicError;
}) => Promise<'retry' | 'skip' | 'fail'>;

export interface ExportServiceDependencies {
  listFolderMailStableMimeIds: ListFolderMailStableMimeIds;
  getMailDetail(item: MailExportQueueItem): Promise<EitherResult<CoreApiMail>>;
  upsertMail(mail: ExportedMail): Promise<EitherResult<unknown>>;
  handleMailFailure: HandleMailFailure;
  jobStore: MailExportJobStore;
  now(): number;
  createJobId(): string;
  onJobCollected(pendingCount: number): void;
  onMailHandled(status: 'done' | 'skipped'): void;
}

/** Exports folders as jobs. The stored state of a job is always a point to continue from. */
export function createExportMailsInFolderService(dependencies: ExportServiceDependencies) {
  const { jobStore, now, getMailDetail } = dependencies;

  // The store answers an unknown id with undefined; here that becomes an error, so the steps can
  // rely on a job.
  function loadJob(jobId: string): JobResult {
    const job = jobStore.getJob(jobId);
    if (job.isErr()) return job;
    return job.value ? ok(job.value) : jobNotFound(jobId);
  }

  // Reads the job back, because one that had already ended keeps its status.
  function cancelJob({ jobId }: MailExportJob): JobResult {
    const cancelled = jobStore.cancelJob({ jobId, updatedAt: now() });
    return cancelled.isErr() ? cancelled : loadJob(jobId);
  }

  // The status that the caller saw goes along as the expected one, next to the new one.
  function advanceJob(job: MailExportJob, status: MailExportJobStatus): JobResult {
    const { jobId, status: expectedStatus } = job;
    const updated = jobStore.updateJobStatus({ jobId, expectedStatus, status, updatedAt: now() });
    return updated.isErr() ? updated : loadJob(jobId);
  }

  async function collectNextPage(job: MailExportJob, signal?: AbortSignal): Promise<JobResult> {
    const { jobId, folderId, startTime, endTime, cursor } = job;
    const query = { folderId, startTime, endTime, cursor, size: COLLECTION_PAGE_SIZE };
    const page = await dependencies.listFolderMailStableMimeIds(query);
    // Comes before the error check, so that a listing which failed because of the abort counts as
    // cancelled. The page is dropped and the stored cursor stays where it was.
    if (signal?.aborted) return cancelJob(job);
    if (page.isErr()) return page;
    const { stableMimeIds, nextCursor, hasMore } = page.value;
    const change = { jobId, stableMimeIds, nextCursor, updatedAt: now() };
    const appended = jobStore.appendCollectedStableMimeIds(change);
    if (appended.isErr()) return appended;
    // The last page is stored before the status changes. The other way round, a failed append
    // would leave a job in `syncing` without its last ids.
    return hasMore ? loadJob(jobId) : advanceJob(job, 'syncing');
  }

  function markItem({ jobId, stableMimeId }: MailExportQueueItem, status: 'done' | 'skipped') {
    const change = { jobId, stableMimeId, updatedAt: now() };
    const marked =
      status === 'done'
        ? jobStore.markQueueItemDone(change)
        : jobStore.markQueueItemSkipped(change);
    // Reported only once the store has accepted the mark, so progress does not run ahead of the
    // stored state.
    if (marked.isOk()) dependencies.onMailHandled(status);
    return marked;
  }

  /** Writes mails in their order while the details of the next few load. */
  async function exportNextBatch(job: MailExportJob, signal?: AbortSignal): Promise<JobResult> {
    const { jobId, folderId } = job;
    const pending = jobStore.getPendingItems({ jobId, limit: BATCH_SIZE });
    if (pending.isErr()) return pending;
    // Pending items are read afresh for each batch, so an empty answer means that every queued
    // mail is done or skipped.
    if (pending.value.length === 0) return advanceJob(job, 'completed');

    const waiting = pending.value;
    const load = (item: MailExportQueueItem) => ({ item, detail: getMailDetail(item) });
    // `splice` takes the items out of `waiting`, so none is loaded twice in a batch.
    const loading = waiting.splice(0, MAIL_DETAIL_CONCURRENCY).map(load);
    try {
      // With 20 pending mails, the details of 1 to 8 load at once. When mail 1 has arrived, 9
      // starts loading while 1 is written, so no more than 8 requests run together and the write
      // order stays that of the queue.
      for (let next = loading.shift(); next && !signal?.aborted; next = loading.shift()) {
        const { item } = next;
        const detail = await next.detail;
        loading.push(...waiting.splice(0, 1).map(load));
        const written = detail.isErr()
          ? detail
          : await dependencies.upsertMail({ folderId, mail: detail.value });
        // After an abort the mail stays pending, and its failure is not put to
        // `handleMailFailure`.
        if (signal?.aborted) break;
        if (written.isErr()) {
          const decision = await dependencies.handleMailFailure({ item, error: written.value });
          // The mail stays pending here too, so a later run meets it again.
          if (decision === 'fail') return written;
          // What was loaded ahead is stale after a pause; the next batch starts at this mail.
          if (decision === 'retry') break;
        }
        // Reached by a written mail, or by a failed one that is to be skipped.
        const marked = markItem(item, written.isOk() ? 'done' : 'skipped');
        if (marked.isErr()) return marked;
      }
      // The job is still `syncing`, which makes `runPhase` ask for another batch.
      return loadJob(jobId);
    } finally {
      // Runs on every way out, so that no detail request is still going when the batch returns.
      // The results are discarded.
      await Promise.all(loading.map(({ detail }) => detail));
    }
  }

  async function runPhase(
    first: JobResult,
    status: 'collecting' | 'syncing',
    signal: AbortSignal | undefined,
  ): Promise<JobResult> {
    const step = status === 'collecting' ? collectNextPage : exportNextBatch;
    let job = first;
    while (job.isOk() && job.value.status === status) {
      // The signal is checked before every step, so an abort between two pages or batches cancels
      // the job without another request.
      job = signal?.aborted ? cancelJob(job.value) : await step(job.value, signal);
    }
    return job;
  }

  return {
    create(range: JobRange): JobResult {
      const createdAt = now();
      const jobId = dependencies.createJobId();
      const times = { createdAt, updatedAt: createdAt };
      return jobStore.createJob({ jobId, ...range, cursor: '', status: 'collecting', ...times });
    },

    /** Collects the mail ids of all jobs, then exports them. An abort is not an error. */
    async start({
      jobIds,
      signal,
    }: {
      jobIds: readonly string[];
      signal?: AbortSignal;
    }): Promise<EitherResult<{ status: 'completed' | 'cancelled'; jobs: MailExportJob[] }>> {
      const jobs: MailExportJob[] = [];
      for (const jobId of jobIds) {
        // A job that is already past collecting comes back unchanged, which lets a stored job
        // continue where it stood.
        const job = await runPhase(loadJob(jobId), 'collecting', signal);
        if (job.isErr()) return job;
        jobs.push(job.value);
        if (job.value.status === 'cancelled') return ok({ status: 'cancelled', jobs });
        // Counts what is still to be written, not what was listed: a continued job reports only
        // its rest.
        const pendingCount = jobStore.countPendingItems(jobId);
        if (pendingCount.isErr()) return pendingCount;
        dependencies.onJobCollected(pendingCount.value);
      }
      for (const [position, collected] of jobs.entries()) {
        const job = await runPhase(ok(collected), 'syncing', signal);
        if (job.isErr()) return job;
        // Replaces the collected state. On a cancellation, the jobs after this one are returned as
        // they were after collecting.
        jobs[position] = job.value;
        if (job.value.status === 'cancelled') return ok({ status: 'cancelled', jobs });
        // Nothing above waits for the event loop when a folder is empty.
        await setImmediate();
      }
      return ok({ status: 'completed', jobs });
    },
  };
}
