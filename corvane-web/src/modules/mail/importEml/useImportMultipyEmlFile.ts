import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { useEffect, useRef, useState } from 'react';
import {
  createImportFilesTask,
  type FileImportStatus,
  type FileInfo,
  type ImportEmlFile,
  type ImportFilesTask,
} from './importFilesTask.ts';

/** Holds one import for its whole life, so that it can be retried after it has finished. */
export function useImportMultipyEmlFile({
  importEmlFile,
  onFinished,
}: {
  importEmlFile: ImportEmlFile;
  onFinished?: (isCanceled: boolean) => void;
}) {
  const task = useRef<ImportFilesTask>(undefined);
  const [fileImportStatusList, setStatusList] = useState<readonly FileImportStatus[]>([]);
  const publish = () => setStatusList(task.current?.getTaskList() ?? []);
  useEffect(() => () => void task.current?.cancel(), []);

  function startImport(files: readonly FileInfo[]): EitherResult<undefined> {
    if (task.current) {
      return err({
        code: GlobalErrCode.IMPORT_EML_FILE_TASK_ALREADY_EXISTS,
        reason: 'task is already exists',
      });
    }
    task.current = createImportFilesTask({
      files,
      importEmlFile,
      onFinish: ({ isCanceled }) => onFinished?.(isCanceled),
      onStatusChange: publish,
    });
    publish();
    void task.current.start();
    return ok();
  }

  return {
    startImport,
    fileImportStatusList,
    cancelImport: () => void task.current?.cancel(),
    retry: () => void task.current?.retry(),
  };
}
