/*
 * Keeps the state of the mail export page in one list result and derives tasks, loading, error and
 * running flags from it at render. Commands go to the adapter and then reload the list, so the
 * view shows what the adapter reports, not a local guess. While a task counts as active, a timer
 * repeats the same reload.
 */
import type { EitherResult } from 'corvane-err-utils';
import { coalesce } from 'corvane-utils';
import { useEffect, useMemo, useState } from 'react';
import { isActiveMailExportTask } from '#common/bridge/mailExport.ts';
import { useSettingsFeedback } from '../frame/index.ts';
import { buildMailExportTaskParams, type ExportFormValues } from './buildMailExportTaskParams.ts';
import type { ExportTask, MailExportApi } from './createMailExportAdapter.ts';

const REFRESH_INTERVAL_MS = 500;

export interface TaskOperation {
  taskId: string;
  type: 'cancel' | 'resume' | 'delete';
}

export type MailExportState = ReturnType<typeof useMailExport>;

/** The export tasks, refreshed while one runs, and their commands. Each shows its own failure. */
export function useMailExport(api: MailExportApi, accountEmail: string) {
  const { check } = useSettingsFeedback();
  const [list, setList] = useState<EitherResult<ExportTask[]>>();
  const [operation, setOperation] = useState<TaskOperation>();
  // Kept per `api`, because both effects depend on it: a new function on each render would load
  // again after each `setList` and restart the timer.
  const reload = useMemo(() => coalesce(async () => setList(await api.getExportTasks())), [api]);
  // `toReversed` copies, so the result in state keeps its order. A failed load gives an empty
  // list, which also ends the polling.
  const tasks = list?.isOk() ? list.value.toReversed() : [];
  const isRunning = tasks.some(isActiveMailExportTask);

  useEffect(() => void reload(), [reload]);
  useEffect(() => {
    if (!isRunning) return;
    const timer = setInterval(reload, REFRESH_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isRunning, reload]);

  async function run(started: TaskOperation, call: () => Promise<EitherResult<unknown>>) {
    // One command at a time: while an operation is set, a further one returns without calling the
    // adapter.
    if (operation) return;
    setOperation(started);
    check(await call(), `setting.exportImport.export.${started.type}.failed`);
    await reload();
    setOperation(undefined);
  }

  return {
    accountEmail,
    /** Newest first. */
    tasks,
    isLoading: !list,
    error: list?.isErr() ? list.value : undefined,
    isRunning,
    operation,
    reload,

    /** Resolves to whether the export has started. */
    async startExport(values: ExportFormValues, email: string) {
      const params = buildMailExportTaskParams({ values, now: Date.now() });
      const started = params.isOk()
        ? await api.createAndStartExport({ ...params.value, email })
        : params;
      // Runs even if the parameters were refused, and before the check, so the list is up to date
      // when the outcome is reported.
      await reload();
      return check(started, 'setting.exportImport.export.create.failed');
    },
    cancelExportTask: (taskId: string) =>
      run({ taskId, type: 'cancel' }, () => api.cancelExportTask(taskId)),
    resumeExportTask: (taskId: string, pauseId: string) =>
      run({ taskId, type: 'resume' }, () => api.resumeExportTask(taskId, pauseId)),
    deleteExportTask: (taskId: string) =>
      run({ taskId, type: 'delete' }, () => api.deleteExportTask(taskId)),
  };
}
