/*
 * Runs one accepted task from its first stored row to its final status. The task object is shared
 * and changed in place: progress, pauses and the ending are written to it, and save copies it to
 * the history when the status moves on. run yields a result, getEnding turns that into the final
 * fields, and completion settles after they are assigned. endPause is set while the task is
 * paused, and both resume and an abort go through it.
 */
import { randomUUID } from 'node:crypto';
import { type BasicError, type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { MailExportTask, StoppedMailExport } from '#common/bridge/mailExport.ts';
import { getLogger } from '../../../monitor/logger.ts';
import { messageOf } from '../../../utils/exceptions.ts';
import type { ExecuteTask } from '../createExecuteTask.ts';
import type { ExportedPst } from '../exportPst.ts';
import type { MailExportSourceContext } from '../source/createStartWithSource.ts';
import { COMPLETED_PERCENT, getTaskPercent } from './getTaskPercent.ts';
import { type TaskHistoryStore, toStoredTask } from './historyStore.ts';

const logger = getLogger('main.service.mailExport');

export const interruptedError = {
  code: GlobalErrCode.MAIL_EXPORT_PROCESS_RESTARTED,
  reason: 'Export was unfinished when the application exited',
};

export interface TaskExecution {
  taskId: string;
  controller: AbortController;
  /** Settles, and never rejects, once the final status is set, and stored unless the application ends. */
  completion: Promise<void>;
  /** Returns false unless the task waits at this pause. */
  resume(pauseId: string): boolean;
}

/** Runs a task and keeps its record and the history up to date. */
export function executeAcceptedTask({
  task,
  mailExportSourceContext,
  controller,
  executeTask,
  history,
  isQuitting,
  onStopped,
  onPauseEnded,
}: {
  task: MailExportTask;
  mailExportSourceContext: MailExportSourceContext;
  controller: AbortController;
  executeTask: ExecuteTask;
  history: TaskHistoryStore;
  isQuitting(): boolean;
  onStopped(task: StoppedMailExport): void;
  onPauseEnded(): void;
}): TaskExecution {
  const { signal } = controller;
  let endPause: (() => void) | undefined;
  // An abort ends a pause by resolving its promise, not by rejecting it. Whoever waited has to
  // look at the signal to learn that the task was cancelled.
  signal.addEventListener('abort', () => endPause?.(), { once: true });

  function save() {
    const saved = history.save(toStoredTask(task));
    if (saved.isErr()) logger.error('storing the export task failed', saved.value);
    return saved;
  }

  async function waitForMailRetry({ subject }: { subject?: string }) {
    // The abort listener runs once. A pause that began after it would have nothing left to end it
    // but the user.
    if (signal.aborted) return;
    const { promise, resolve } = Promise.withResolvers<void>();
    task.status = 'paused';
    task.pause = { pauseId: randomUUID(), subject };
    endPause = () => {
      // Cleared first, so that a second resume of the same pause finds nothing to end and returns
      // false.
      endPause = undefined;
      task.status = 'exporting';
      delete task.pause;
      onPauseEnded();
      resolve();
    };
    onStopped({ taskName: task.taskName, status: 'paused' });
    return promise;
  }

  async function run(): Promise<EitherResult<ExportedPst>> {
    // Without its row, a killed task would leave a file that nothing cleans up.
    const saved = save();
    // The task then ends as failed with the storage error, and executeTask is never called.
    if (saved.isErr()) return saved;
    const { taskId, taskName, createdAt, storageDirectory } = task;
    const { source, endTimeExclusive, includesFutureMail } = task;
    return executeTask({
      taskId,
      taskName,
      createdAt,
      storageDirectory,
      source,
      endTimeExclusive,
      includesFutureMail,
      email: task.accountEmail,
      mailExportSourceContext,
      signal,
      waitForMailRetry,
      onProgress(progress) {
        task.progress = { percent: getTaskPercent(progress, task.progress.percent) };
        // Progress within one status changes only the record in memory. The stored row holds no
        // percentage, so writing it again would gain nothing.
        if (task.status === progress.status) return;
        task.status = progress.status;
        save();
      },
    });
  }

  function getEnding(result: EitherResult<ExportedPst>): Partial<MailExportTask> {
    if (result.isOk()) return toCompletion(result.value);
    const isCancelled = result.value.code === GlobalErrCode.DESKTOP_MAIL_EXPORT_CANCELLED;
    if (!isCancelled) return { status: 'failed', error: toTaskRecordError(result.value) };
    // Quitting aborts tasks too, but the user did not cancel them. Such a task counts as failed
    // here, and its row is left as it was, still collecting or exporting, so that the next start
    // can recognise it.
    if (isQuitting()) return { status: 'failed', error: interruptedError };
    return { status: 'cancelled' };
  }

  // run works synchronously up to its first await, so the row is already stored when
  // executeAcceptedTask returns. Since run is async, an exception in it arrives at the catch below
  // and becomes an ordinary failure.
  const completion = run()
    .catch((exception) => {
      logger.error('PST export failed', task.taskId, exception);
      return err({ code: GlobalErrCode.MAIL_EXPORT_UNKNOWN_ERROR, reason: messageOf(exception) });
    })
    .then((result) => {
      Object.assign(task, getEnding(result));
      const { taskName, status } = task;
      // Nobody would see a notice now. Stored as running, the task is reported by the next start.
      if (status === 'failed' && isQuitting()) return;
      save();
      // Completed and cancelled tasks are stored without a notice.
      if (status === 'failed') onStopped({ taskName, status });
    });

  return {
    taskId: task.taskId,
    controller,
    completion,
    resume(pauseId) {
      // The id guards against a late click: a request meant for an earlier pause must not end the
      // current one.
      if (!endPause || task.pause?.pauseId !== pauseId) return false;
      endPause();
      return true;
    },
  };
}

function toCompletion({ completedMailCount, skippedMailCount, skippedSubjects }: ExportedPst) {
  const progress = { percent: COMPLETED_PERCENT };
  const completed = { status: 'completed', progress, completedMailCount } as const;
  // With mails left out the status is still completed, but an error is added. For 8 exported and 2
  // skipped mails its reason reads "2 of 10 mails were left out".
  if (skippedMailCount === 0) return completed;
  const code = GlobalErrCode.MAIL_EXPORT_MAILS_LEFT_OUT;
  const reason = `${skippedMailCount} of ${completedMailCount + skippedMailCount} mails were left out`;
  return { ...completed, skippedMailCount, skippedSubjects, error: { code, reason } };
}

/**
 * Copies just the two fields the history schema knows, so nothing else an error carries gets into
 * the record.
 */
function toTaskRecordError({ code, reason }: BasicError) {
  return { code, reason };
}
