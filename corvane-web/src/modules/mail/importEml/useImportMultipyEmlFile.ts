import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { useEffect, useRef, useState } from 'react';
import { useMarkUnfinishedItems } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  createImportFilesTask,
  type FileImportStatus,
  type FileInfo,
  type ImportEmlFile,
  type ImportFilesTask,
} from './importFilesTask.ts';

const isUnfinished = ({ status }: FileImportStatus) =>
  status === 'waiting' || status === 'importing';

/** Holds one import for its whole life, so that it can be retried after it has finished. */
export function useImportMultipyEmlFile({
  importEmlFile,
  onFinished,
}: {
  importEmlFile: ImportEmlFile;
  onFinished?: (isCanceled: boolean) => void;
}) {
  const { t } = useTranslation();
  const markUnfinishedItems = useMarkUnfinishedItems();
  const task = useRef<ImportFilesTask>(undefined);
  const [fileImportStatusList, setStatusList] = useState<readonly FileImportStatus[]>([]);
  useEffect(() => () => void task.current?.cancel(), []);

  function startImport(files: readonly FileInfo[]): EitherResult<undefined> {
    if (task.current) {
      return err({
        code: GlobalErrCode.IMPORT_EML_FILE_TASK_ALREADY_EXISTS,
        reason: 'task is already exists',
      });
    }
    const markRemaining = markUnfinishedItems(t('mail.nav.menu.import.eml.file'));
    function publish() {
      const list = task.current?.getTaskList() ?? [];
      setStatusList(list);
      markRemaining(list.filter(isUnfinished).map(({ name }) => name));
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
