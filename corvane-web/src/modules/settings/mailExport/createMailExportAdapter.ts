/*
 * Wraps the mail export bridge for the settings page: each call goes through callBridge, plain
 * arguments are packed into the objects the bridge takes, and tasks come back with their directory
 * in the shape the form uses. It holds no state of its own.
 */
import type { EitherResult } from 'corvane-err-utils';
import { callBridge } from '#common/bridge/callBridge.ts';
import type { MailExportRequest, MailExportTask } from '#common/bridge/mailExport.ts';
import type { MailExportBridge } from '#web/hooks/index.ts';

export interface ExportDestination {
  type: 'directory';
  directory: string;
}

export type ExportTask = Omit<MailExportTask, 'storageDirectory'> & {
  destination: ExportDestination;
};

export type MailExportApi = ReturnType<typeof createMailExportAdapter>;

/**
 * Moves storageDirectory into a destination object and leaves the other fields alone, so the list
 * and the dialog read destination.directory for tasks and form values alike.
 */
function toExportTask({ storageDirectory: directory, ...task }: MailExportTask): ExportTask {
  return { ...task, destination: { type: 'directory', directory } };
}

export function createMailExportAdapter({ mailExport }: { mailExport: MailExportBridge }) {
  return {
    createAndStartExport: (request: MailExportRequest) =>
      callBridge(mailExport.createAndStartExport(request)),
    cancelExportTask: (taskId: string) => callBridge(mailExport.cancelExportTask({ taskId })),
    resumeExportTask: (taskId: string, pauseId: string) =>
      callBridge(mailExport.resumeExportTask({ taskId, pauseId })),
    deleteExportTask: (taskId: string) => callBridge(mailExport.deleteExportTask({ taskId })),
    // A failed call keeps its error; the conversion is applied to a successful result only.
    getExportTasks: async (): Promise<EitherResult<ExportTask[]>> =>
      (await callBridge(mailExport.getExportTasks({}))).applyOnOk((tasks) =>
        tasks.map(toExportTask),
      ),
    output: {
      type: 'saveOnCompletion' as const,
      selectStorageDirectory: (options: { defaultDirectory?: string }) =>
        callBridge(mailExport.selectStorageDirectory(options)),
    },
  };
}
