/*
 * Runs a whole export: it resolves the folders of the scope, creates them through the writer,
 * makes one job for each and starts the job service. The order matters, since `writeMail` exists
 * only once the folders are written, and the service needs it. Two callbacks from the service
 * update counters held here and turn them into progress reports. A failure in the preparation ends
 * the task before a mail is requested.
 */
import { randomUUID } from 'node:crypto';
import { setImmediate } from 'node:timers/promises';
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { MailExportWriter } from './pstMailExportWriter.ts';
import {
  type ExportFolder,
  type MailExportScope,
  resolveExportFolders,
} from './resolveExportFolders.ts';
import {
  createExportMailsInFolderService,
  type ExportServiceDependencies,
} from './service/createExportMailsInFolderService.ts';

/**
 * The largest distance from the epoch, in milliseconds, that a JavaScript `Date` can represent.
 */
const MAXIMUM_TIMESTAMP = 8.64e15;

export type MailExportProgress =
  | { status: 'collecting'; completedFolderCount: number; totalFolderCount: number }
  | { status: 'exporting'; totalCount: number; pendingCount: number };

export interface MailExportTaskOptions
  extends Pick<
    ExportServiceDependencies,
    'jobStore' | 'listFolderMailStableMimeIds' | 'getMailDetail' | 'handleMailFailure'
  > {
  getFolders(): Promise<EitherResult<ExportFolder[]>>;
  writer: MailExportWriter;
  scope: MailExportScope;
  endTimeExclusive: number;
  signal: AbortSignal;
  onProgress(progress: MailExportProgress): void;
}

/** Both ends are inclusive, and the millisecond after the end must still be a timestamp. */
export function isValidMailExportTimeRange({
  startTime,
  endTime,
}: Record<'startTime' | 'endTime', number>): boolean {
  const isWhole = Number.isSafeInteger(startTime) && Number.isSafeInteger(endTime);
  // The strict comparison leaves room for the millisecond after the end: an end of 8.64e15 - 1
  // passes, as adding one gives exactly the maximum.
  return isWhole && startTime >= 0 && startTime <= endTime && endTime < MAXIMUM_TIMESTAMP;
}

/** Writes the folders of a scope and all their mail before the end time. */
export async function runMailExportTask({
  getFolders,
  writer,
  scope,
  endTimeExclusive,
  signal,
  onProgress,
  ...dependencies
}: MailExportTaskOptions): Promise<
  EitherResult<{ status: 'completed' | 'cancelled'; skippedMailCount: number }>
> {
  // The jobs take an inclusive end: an exclusive 1000 becomes the range 0 to 999. An exclusive 0
  // becomes -1, which lies before the start and is refused.
  const range = { startTime: 0, endTime: endTimeExclusive - 1 };
  if (!isValidMailExportTimeRange(range)) {
    const code = GlobalErrCode.MAIL_EXPORT_INVALID_PARAMS;
    return err({ code, reason: 'The export time range is invalid' });
  }
  const available = await getFolders();
  if (available.isErr()) return available;
  const folders = resolveExportFolders({ availableFolders: available.value, scope });
  if (folders.isErr()) return folders;
  const output = await writer.writeFolder(folders.value);
  if (output.isErr()) return output;

  // Progress reports get copies of these counters, so a receiver that keeps one does not see it
  // change.
  const collecting = { completedFolderCount: 0, totalFolderCount: folders.value.length };
  const exporting = { totalCount: 0, pendingCount: 0 };
  let skippedMailCount = 0;
  const service = createExportMailsInFolderService({
    ...dependencies,
    upsertMail: output.value.writeMail,
    now: Date.now,
    createJobId: randomUUID,
    // Two folders with 3 and 2 pending mails report collecting 1 of 2, collecting 2 of 2, then
    // exporting with 5 of 5 pending. With no folders this never runs.
    onJobCollected(pendingCount) {
      exporting.totalCount += pendingCount;
      exporting.pendingCount += pendingCount;
      collecting.completedFolderCount++;
      onProgress({ status: 'collecting', ...collecting });
      if (collecting.completedFolderCount === collecting.totalFolderCount) {
        onProgress({ status: 'exporting', ...exporting });
      }
    },
    onMailHandled(status) {
      if (status === 'skipped') skippedMailCount++;
      exporting.pendingCount--;
      onProgress({ status: 'exporting', ...exporting });
    },
  });

  const jobIds: string[] = [];
  for (const { id: folderId } of folders.value) {
    const job = service.create({ folderId, ...range });
    if (job.isErr()) return job;
    jobIds.push(job.value.jobId);
    // The job store works synchronously, and a mailbox can have thousands of folders.
    await setImmediate();
  }
  const outcome = await service.start({ jobIds, signal });
  // Skips are counted during `start`, so the number is read only after it has finished.
  return outcome.applyOnOk(({ status }) => ({ status, skippedMailCount }));
}
