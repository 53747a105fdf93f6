/*
 * Maps both phases of an export onto one scale: collecting folders fills 0 to 20 percent,
 * exporting mails 20 to 99. The value 100 is left to the completed task.
 */
import type { MailExportProgress } from 'corvane-mail-export';

const PREPARATION_END_PERCENT = 20;
const MAX_RUNNING_PERCENT = 99;
export const COMPLETED_PERCENT = 100;
const EXPORT_PERCENT_RANGE = MAX_RUNNING_PERCENT - PREPARATION_END_PERCENT;

function share(done: number, total: number, range: number): number {
  return Math.round(Math.min(1, Math.max(0, done / total)) * range);
}

/** The percentage of a running task, which never falls. */
export function getTaskPercent(progress: MailExportProgress, previous: number): number {
  if (progress.status === 'collecting') {
    const { completedFolderCount: done, totalFolderCount: total } = progress;
    return total === 0 ? previous : Math.max(previous, share(done, total, PREPARATION_END_PERCENT));
  }
  const { totalCount, pendingCount } = progress;
  if (totalCount === 0) return MAX_RUNNING_PERCENT;
  // With 200 mails and 50 pending, 150 / 200 of 79 rounds to 59, which gives 79 percent.
  const exported = share(totalCount - pendingCount, totalCount, EXPORT_PERCENT_RANGE);
  return Math.max(previous, PREPARATION_END_PERCENT + exported);
}
