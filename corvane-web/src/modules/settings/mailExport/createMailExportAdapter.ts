import {
  deserializeResult,
  type EitherResult,
  err,
  GlobalErrCode,
  type SerializedResult,
} from 'corvane-err-utils';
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

function call<T>(response: Promise<SerializedResult<T>>): Promise<EitherResult<T>> {
  const code = GlobalErrCode.REQUEST_CLIENT_PROXY_IPC_FAILED;
  return response.then(deserializeResult, (cause) =>
    err({ code, reason: 'A call to the export service failed.', cause }),
  );
}

function toExportTask({ storageDirectory: directory, ...task }: MailExportTask): ExportTask {
  return { ...task, destination: { type: 'directory', directory } };
}

export function createMailExportAdapter({ mailExport }: { mailExport: MailExportBridge }) {
  return {
    createAndStartExport: (request: MailExportRequest) =>
      call(mailExport.createAndStartExport(request)),
    cancelExportTask: (taskId: string) => call(mailExport.cancelExportTask({ taskId })),
    resumeExportTask: (taskId: string, pauseId: string) =>
      call(mailExport.resumeExportTask({ taskId, pauseId })),
    deleteExportTask: (taskId: string) => call(mailExport.deleteExportTask({ taskId })),
    getExportTasks: async (): Promise<EitherResult<ExportTask[]>> =>
      (await call(mailExport.getExportTasks({}))).applyOnOk((tasks) => tasks.map(toExportTask)),
    output: {
      type: 'saveOnCompletion' as const,
      selectStorageDirectory: (options: { defaultDirectory?: string }) =>
        call(mailExport.selectStorageDirectory(options)),
    },
  };
}
