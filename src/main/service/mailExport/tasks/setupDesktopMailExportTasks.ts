/*
 * Keeps each export task in memory and in a history database, and lets one export run at a time.
 * Nearly every public call first waits for the history to load, which also turns tasks left active
 * by an earlier run into failed ones. A new export takes the slot, passes validation, obtains its
 * source and is then handed to executeAcceptedTask. The slot and the current execution are
 * released together when that execution completes. Cancelling and quitting both abort the
 * execution's controller and then wait for that completion.
 */
import { randomUUID } from 'node:crypto';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  isActiveMailExportTask,
  type MailExportRequest,
  type MailExportTask,
  type StoppedMailExport,
} from '#common/bridge/mailExport.ts';
import type { ExecuteTask } from '../createExecuteTask.ts';
import type { MailExportSourceContext, StartWithSource } from '../source/createStartWithSource.ts';
import {
  executeAcceptedTask,
  interruptedError,
  type TaskExecution,
} from './executeAcceptedTask.ts';
import { COMPLETED_PERCENT } from './getTaskPercent.ts';
import { createMailExportTaskHistoryStore, toStoredTask } from './historyStore.ts';

export type MailExportTasks = ReturnType<typeof setupDesktopMailExportTasks>;

/** Owns the export tasks: runs one at a time, and keeps the history of all. */
export function setupDesktopMailExportTasks({
  historyDatabasePath,
  startWithSource,
  executeTask,
  cleanUpInterruptedTask,
  onStopped,
  onPauseEnded,
}: {
  historyDatabasePath: string;
  startWithSource: StartWithSource;
  executeTask: ExecuteTask;
  /** Deletes what a task left behind when the application was killed. */
  cleanUpInterruptedTask(task: MailExportTask): Promise<void>;
  /**
   * Called during the history load as well, for each interrupted task once its failure has been
   * saved.
   */
  onStopped(task: StoppedMailExport): void;
  onPauseEnded(): void;
}) {
  const history = createMailExportTaskHistoryStore(historyDatabasePath);
  // Insertion order is what getExportTasks returns, so stored tasks come before those started in
  // this process.
  const tasks = new Map<string, MailExportTask>();
  let historyLoad: Promise<EitherResult<undefined>> | undefined;
  // Taken before the first await of createAndStartExport, long before execution is set, so a
  // second call cannot slip in while the history or the source is still loading.
  let isSlotTaken = false;
  let isQuitting = false;
  let execution: TaskExecution | undefined;

  async function loadAndRecoverTaskHistory(): Promise<EitherResult<undefined>> {
    const stored = await history.load();
    if (stored.isErr()) return stored;
    for (const row of stored.value) {
      const percent = row.status === 'completed' ? COMPLETED_PERCENT : 0;
      const task: MailExportTask = { ...row, progress: { percent } };
      tasks.set(task.taskId, task);
      // No export starts before this load has succeeded, so a task still active here belongs to an
      // earlier run and nothing is working on it.
      if (!isActiveMailExportTask(task)) continue;
      Object.assign(task, { status: 'failed', error: interruptedError });
      // First, since the leftover may be what has filled the disk.
      await cleanUpInterruptedTask(task);
      // Saved only after the cleanup: if the process dies in between, the row is still active and
      // the next load cleans up again. A failed save ends the load, and the next call starts it
      // over.
      const saved = history.save(toStoredTask(task));
      if (saved.isErr()) return saved;
      onStopped({ taskName: task.taskName, status: 'failed' });
    }
    return ok();
  }

  function ensureTaskHistoryLoaded() {
    // Concurrent callers share one load, so recovery does not run twice side by side. A load that
    // returns an error is dropped, and the next call tries again; a successful one is kept for
    // good.
    historyLoad ??= loadAndRecoverTaskHistory().then((loaded) => {
      if (loaded.isErr()) historyLoad = undefined;
      return loaded;
    });
    return historyLoad;
  }

  async function findTask(taskId: string): Promise<EitherResult<MailExportTask>> {
    const loaded = await ensureTaskHistoryLoaded();
    if (loaded.isErr()) return loaded;
    const task = tasks.get(taskId);
    if (task) return ok(task);
    const code = GlobalErrCode.MAIL_EXPORT_TASK_NOT_FOUND;
    return err({ code, reason: `export task ${taskId} not found` });
  }

  // Expects the slot to be taken, the history loaded and the request validated.
  function start(
    request: MailExportRequest,
    mailExportSourceContext: MailExportSourceContext,
    controller: AbortController,
  ): TaskExecution {
    const { taskName, email, storageDirectory } = request;
    const { source, endTimeExclusive, includesFutureMail } = request;
    const task: MailExportTask = {
      taskId: randomUUID(),
      createdAt: Date.now(),
      taskName: taskName.trim(),
      accountEmail: email,
      source,
      endTimeExclusive,
      includesFutureMail,
      storageDirectory,
      status: 'collecting',
      progress: { percent: 0 },
    };
    tasks.set(task.taskId, task);
    const started = executeAcceptedTask({
      task,
      mailExportSourceContext,
      controller,
      executeTask,
      history,
      // Passed as a function because dispose sets the flag while the task is already running.
      isQuitting: () => isQuitting,
      onStopped,
      onPauseEnded,
    });
    // Callers wait on this derived promise, not on the original, so the slot is free again by the
    // time cancelExportTask returns.
    const completion = started.completion.then(() => {
      execution = undefined;
      isSlotTaken = false;
    });
    execution = { ...started, completion };
    return execution;
  }

  return {
    async createAndStartExport(
      request: MailExportRequest,
    ): Promise<EitherResult<{ taskId: string }>> {
      if (isSlotTaken) {
        const code = GlobalErrCode.MAIL_EXPORT_JOB_STATUS_CONFLICT;
        return err({ code, reason: 'Only one export task can run at a time' });
      }
      isSlotTaken = true;
      let hasStarted = false;
      try {
        const loaded = await ensureTaskHistoryLoaded();
        if (loaded.isErr()) return loaded;
        if (!isValidRequest(request)) {
          const code = GlobalErrCode.MAIL_EXPORT_INVALID_PARAMS;
          const reason = 'Task name, account, directory and a valid time range are required';
          return err({ code, reason });
        }
        const controller = new AbortController();
        return await startWithSource({
          email: request.email,
          signal: controller.signal,
          abort: (reason) => controller.abort(reason),
          start(context) {
            hasStarted = true;
            return start(request, context, controller);
          },
        });
      } finally {
        // Frees the slot after an invalid request, a failed load or a source that never called
        // start. Once start was called, the slot belongs to the execution and is freed on its
        // completion.
        if (!hasStarted) isSlotTaken = false;
      }
    },

    /** Oldest first. */
    async getExportTasks(): Promise<EitherResult<MailExportTask[]>> {
      const loaded = await ensureTaskHistoryLoaded();
      // Callers get a snapshot, since the tasks in the map keep changing while an export runs.
      return loaded.applyOnOk(() => structuredClone([...tasks.values()]));
    },

    async cancelExportTask(taskId: string): Promise<EitherResult<undefined>> {
      const found = await findTask(taskId);
      if (found.isErr()) return found;
      const task = found.value;
      if (!isActiveMailExportTask(task)) {
        return conflict(`cannot cancel export task with status=${task.status}`);
      }
      if (execution?.taskId !== taskId) {
        return conflict('export task is not owned by the current process');
      }
      execution.controller.abort();
      await execution.completion;
      // The task is the live object from the map, so its status is read anew after the wait. The
      // export may have completed or failed before the abort reached it, and then the cancellation
      // is not reported as a success.
      if (task.status === 'cancelled') return ok();
      if (task.status === 'failed' && task.error) return err(task.error);
      return conflict('export task completed before cancellation took effect');
    },

    resumeExportTask(taskId: string, pauseId: string): EitherResult<undefined> {
      if (execution?.taskId === taskId && execution.resume(pauseId)) return ok();
      return conflict('Export is not waiting at this pause point in the current process');
    },

    async deleteExportTask(taskId: string): Promise<EitherResult<undefined>> {
      const task = await findTask(taskId);
      if (task.isErr()) return task;
      if (isActiveMailExportTask(task.value)) {
        return conflict(`cannot delete export task with status=${task.value.status}`);
      }
      // The database goes first: if it fails, the task stays listed and can be deleted again.
      const deleted = history.deleteTask(taskId);
      if (deleted.isOk()) tasks.delete(taskId);
      return deleted;
    },

    /** Stops a running export, which then counts as interrupted. */
    async dispose(): Promise<void> {
      // Set before the abort, whose listeners run synchronously and may already ask for it.
      isQuitting = true;
      execution?.controller.abort();
      await execution?.completion;
    },
  };
}

/**
 * Text of blanks alone counts as missing. The Date check also refuses integers beyond the range of
 * a Date: 9e15 is a safe integer, but its getTime() is NaN, and NaN > 0 is false.
 */
function isValidRequest({
  taskName,
  email,
  storageDirectory,
  endTimeExclusive,
}: MailExportRequest) {
  return (
    [taskName, email, storageDirectory].every((text) => text.trim() !== '') &&
    Number.isSafeInteger(endTimeExclusive) &&
    new Date(endTimeExclusive).getTime() > 0
  );
}

function conflict(reason: string) {
  return err({ code: GlobalErrCode.MAIL_EXPORT_TASK_STATUS_CONFLICT, reason });
}
